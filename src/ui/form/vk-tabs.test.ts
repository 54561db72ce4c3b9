/*
 * Mounts the tabs and reads the column count from the grid style of the radio group.
 */
import { expect, it } from 'vitest'
import { createApp } from 'vue'
import VkTabs from './vk-tabs.vue'

// Six options make two full rows of three instead of four and two; `cols: 0` sets no limit.
it.each([
  { options: 6, cols: 4, columns: 3 },
  { options: 7, cols: 4, columns: 4 },
  { options: 3, cols: 4, columns: 3 },
  { options: 5, cols: 0, columns: 5 },
])('$options options, at most $cols in a row, stand in $columns columns', ({ options, cols, columns }) => {
  const list = Array.from({ length: options }, (_, value) => ({ label: `${value}`, value }))
  const page = document.createElement('div')
  createApp(VkTabs, { list, cols }).mount(page)
  expect(page.querySelector<HTMLElement>('[role=radiogroup]')?.style.gridTemplateColumns).toBe(
    `repeat(${columns}, 1fr)`,
  )
})
