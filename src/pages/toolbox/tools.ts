import type { Tool } from './useToolConfig'

const shownNames: Record<string, string> = { happyhorse: '开心小马' }

/** The service calls some tools by the name of their model. */
export const shownName = ({ name }: Pick<Tool, 'name'>) => shownNames[name.trim().toLowerCase()] ?? name

const tones = ['#e0457b', '#2f64f5', '#f0562f', '#0e9f7e', '#7c4dec']

/** Each group of tools has its own colour. What is in no group has that of the first. */
export const toneOf = (place: number) => ({ '--tone': tones[Math.max(0, place) % tones.length] })
