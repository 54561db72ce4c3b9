/*
 * Works out how the sections and tools of the hub look and which sections a link shows.
 * Backgrounds come from two colour tables, by icon for a section and by colour name for a tool,
 * and both end in the same gradient.
 */
import type { Tool, ToolSection } from '@/pages/toolbox/useToolConfig'
import { asText, type Fields } from '@/utils/values'

type Colors = [from: string, to: string]

const colorsByIcon: Record<string, Colors> = {
  'icon-shipin': ['#2563eb', '#60a5fa'],
  'icon-tupian': ['#f59e0b', '#fbbf24'],
  'icon-gongju': ['#10b981', '#34d399'],
  'icon-chuangzuo': ['#ef4444', '#fb7185'],
  'icon-AI': ['#1e293b', '#475569'],
  'icon-yinyue': ['#f97316', '#fb923c'],
}

const colorsByName: Record<string, Colors> = {
  blue: ['#60a5fa', '#2563eb'],
  purple: ['#a78bfa', '#7c3aed'],
  green: ['#34d399', '#10b981'],
  orange: ['#fbbf24', '#f97316'],
  pink: ['#fb7185', '#f43f5e'],
  red: ['#f87171', '#ef4444'],
  cyan: ['#22d3ee', '#0891b2'],
  indigo: ['#818cf8', '#4f46e5'],
  teal: ['#2dd4bf', '#0f766e'],
}

const gradient = ([from, to]: Colors) => `linear-gradient(135deg, ${from} 0%, ${to} 100%)`

/**
 * An icon that is missing from the table gets the colours of icon-shipin, so that entry must stay.
 */
export const sectionBackground = ({ icon }: ToolSection) =>
  gradient(colorsByIcon[icon] ?? colorsByIcon['icon-shipin']!)

export const toolBackground = (tool: Tool) =>
  gradient(colorsByName[asText(tool.color_class)] ?? colorsByName.blue!)

export const toolText = (tool: Tool, { name }: ToolSection) =>
  asText(tool.desc) || (name ? `${name}相关功能` : '点击即可快速开始体验')

/** The sections that a link asks for: by their id, or by a place among those that may be shown. */
export function chosenSections(sections: ToolSection[], { sectionId, sectionIndex }: Fields): ToolSection[] {
  // The id wins over the place. An id that matches nothing gives an empty list, not all sections.
  if (sectionId) return sections.filter(({ id }) => id === sectionId)
  // parseInt reads "1px" as 1; NaN, -1 or 5 of three finds nothing.
  const chosen = sections[Number.parseInt(asText(sectionIndex), 10)]
  return chosen ? [chosen] : sections
}
