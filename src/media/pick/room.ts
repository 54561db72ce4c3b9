import { dialogs } from '@/shell/dialogs'

/** How many media one visit to the picker may bring. */
export const pickCount = (held: number, limit: number) => (limit === Infinity ? 9 : Math.max(1, limit - held))

/** The held media with the added ones, as far as there is room; the user hears of the others. A single one is replaced. */
export function joined<Item>(held: Item[], added: Item[], limit: number): Item[] {
  if (limit === 1) return added.slice(0, 1)
  const room = Math.max(0, limit - held.length)
  const text = `最多添加 ${limit} 张`
  if (!room) dialogs.toast({ title: text, duration: 2500 })
  else if (added.length > room) dialogs.toast({ title: `${text}，已保留前 ${room} 张`, duration: 3000 })
  return [...held, ...added.slice(0, room)]
}
