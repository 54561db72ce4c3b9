/*
 * Follows favourites between three places: the storage, the full list in memory, and the part of
 * it that the current sections let through. `keep` has to run before `useFavorites`, which reads
 * the storage once, when it is called. `names` shows what is visible, while `kept` reads the
 * storage and so also shows what is hidden.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { storage } from '@/shell/storage'
import { useFavorites } from './useFavorites'
import { type ToolSection, toTool } from './useToolConfig'

/**
 * The route comes from the name alone, so a tool has the same key in whichever section or order it
 * is built.
 */
const section = (name: string, ...tools: string[]): ToolSection => ({
  id: name,
  name,
  icon: '',
  items: tools.map((tool) => toTool({ name: tool, url: `/pages/${tool}`, id: 7 })),
})
const tools = section('图片创作', '抠图', '换装', '证件照')
const dealer = section('分销中心', '团队')

const keep = (value: unknown) => storage.set('toolbox_favorites', JSON.stringify(value))
const kept = () =>
  JSON.parse(String(storage.get('toolbox_favorites'))).items.map(({ name }: ToolSection) => name)
const names = ({ favorites }: ReturnType<typeof useFavorites>) => favorites.value.map(({ name }) => name)

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
})

it.each([
  { stored: { version: 1, items: tools.items }, read: ['抠图', '换装', '证件照'] },
  { stored: tools.items.slice(1), read: ['换装', '证件照'] },
  { stored: { version: 2, items: tools.items }, read: [] },
  { stored: null, read: [] },
])('reads $read from $stored', ({ stored, read }) => {
  keep(stored)
  expect(names(useFavorites(shallowRef([])))).toEqual(read)
})

// While there are no sections, all four show. Afterwards the stored order counts, not that of the
// answer.
it('hides what an answer lacks, and shows it again with the next one', () => {
  keep({ version: 1, items: [...tools.items, ...dealer.items] })
  const sections = shallowRef<ToolSection[]>([])
  const list = useFavorites(sections)
  expect(names(list)).toHaveLength(4)
  sections.value = [section('图片创作', '证件照', '抠图')]
  expect(names(list)).toEqual(['抠图', '证件照'])
  sections.value = [tools, dealer]
  expect(names(list)).toEqual(['抠图', '换装', '证件照', '团队'])
})

// Of eight stored, '团队' is in no section, so seven are visible and the list is not full. The first
// add drops '团队' and appends '抠图'; now all eight are visible, and the second add does nothing.
it('with eight favourites, a hidden one gives way to a new one', () => {
  const many = section('图片创作', ...'一二三四五六七'.split(''))
  keep({ version: 1, items: [...dealer.items, ...many.items] })
  const list = useFavorites(shallowRef([many, tools]))
  expect(list.isFull.value).toBe(false)
  list.add(tools.items[0]!)
  expect(kept()).toEqual([...'一二三四五六七'.split(''), '抠图'])
  list.add(tools.items[1]!)
  expect(kept()).toHaveLength(8)
})

it('only hides what a review must not see, also when the rest is put in order', () => {
  useWebConfigStore().setWebConfig({ is_review: 1 })
  keep({ version: 1, items: [tools.items[0], dealer.items[0], tools.items[1]] })
  const sections = shallowRef<ToolSection[]>([])
  const list = useFavorites(sections)
  expect(names(list)).toEqual([])
  sections.value = [tools]
  expect(names(list)).toEqual(['抠图', '换装'])
  expect(list.addableItems.value.map(({ name }) => name)).toEqual(['证件照'])

  // The visible neighbour '抠图' is at place 0 of the full list, so '换装' goes there and passes the
  // hidden '团队' too.
  list.move(list.favorites.value[1]!, -1)
  expect(kept()).toEqual(['换装', '抠图', '团队'])
  list.move(list.favorites.value[0]!, 1)
  expect(kept()).toEqual(['抠图', '换装', '团队'])
})
