/*
 * Holds the pictures and the written facts that keep a film true to its people, products and
 * places, each sorted by the same three kinds. Whatever the service sends is read into a full set
 * of kinds, so users of these values need not test for a missing one.
 */
import type { NamedText } from '@/studio/checks'
import { asRecord, asText } from '@/utils/values'

/** Pictures of what must look the same in a whole film, by what they show. */
export interface ReferenceSlots {
  role: string[]
  product: string[]
  scene: string[]
}
export type SlotKind = keyof ReferenceSlots

export const slotKinds = ['role', 'product', 'scene'] as const
export const slotLabels: Record<SlotKind, string> = {
  role: '角色形象',
  product: '产品主体',
  scene: '场景氛围',
}
/**
 * The readers below do not apply these limits; they keep a longer list whole.
 */
export const slotLimits: Record<SlotKind, number> = { role: 3, product: 2, scene: 1 }
/**
 * Makes new lists at each call, so that two boards never share one.
 */
export const emptySlots = (): ReferenceSlots => ({ role: [], product: [], scene: [] })

/** What the user knows about the real thing, so that the film does not invent it. */
export type MaterialFacts = Record<SlotKind, string>
export const emptyFacts = (): MaterialFacts => ({ role: '', product: '', scene: '' })
export const factLength = 300

export const factsToRead = (facts: MaterialFacts) =>
  Object.values(facts).map((fact): NamedText => ['素材事实', fact])

/**
 * A value that is no list counts as empty, and unfit entries drop out: `['a', '', 7]` becomes
 * `['a']`.
 */
const textsOf = (value: unknown) =>
  Array.isArray(value) ? value.filter((url): url is string => typeof url === 'string' && url !== '') : []

export function readSlots(value: unknown): ReferenceSlots {
  const { role, product, scene } = asRecord(value)
  return { role: textsOf(role), product: textsOf(product), scene: textsOf(scene) }
}
/**
 * The order is part of the request for a new storyboard: people, then products, then the scene.
 */
export const allPictures = ({ role, product, scene }: ReferenceSlots) => [...role, ...product, ...scene]

export function readFacts(value: unknown): MaterialFacts {
  const { role, product, scene } = asRecord(value)
  // Each kind is cut by itself, so 350 characters about the product become 300 and the other facts
  // keep theirs.
  const cut = (fact: unknown) => asText(fact).slice(0, factLength)
  return { role: cut(role), product: cut(product), scene: cut(scene) }
}
