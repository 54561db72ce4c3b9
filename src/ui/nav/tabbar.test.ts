/*
 * Drives the tab bar's store against a faked service and checks which entries it shows and keeps.
 * Each test puts up an answer, lets the store fetch it and then reads names or storage. The fetch
 * depends on the privacy agreement, which is therefore set before each test.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { serve, success } from '@/service/http/testing'
import { events } from '@/shell/events'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { builtinTabItems, useTabBarStore } from './tabbar'

const entry = (name: string, sort?: number, other = {}) => ({
  name,
  target: 'pages/works/index',
  status: 1,
  sort,
  ...other,
})
/**
 * Looks the store up at each call, so after a change of Pinia it reads the new store and not the
 * old one.
 */
const names = () => useTabBarStore().items.map(({ name }) => name)
const answer = (version: number, ...data: object[]) => serve(success({ data, version }))

beforeEach(() => localStore.set('PRIVACY_POLICY_AGREED', true))

it('shows what can be shown and opened, in the tenant’s order, also at the next start', async () => {
  answer(
    1,
    entry('三', 3),
    entry('一'),
    entry('隐藏', 1, { status: 0 }),
    entry('无处', 1, { target: '' }),
    entry('二', 2),
  )
  await useTabBarStore().refresh()
  expect(names()).toEqual(['一', '二', '三'])
  // A fresh Pinia builds the store again, and its first list can then come only from storage.
  setActivePinia(createPinia())
  expect(names()).toEqual(['一', '二', '三'])
})

it('takes a list of the same version only after the app has asked for a reload', async () => {
  answer(4, entry('旧'))
  await useTabBarStore().refresh()
  answer(4, entry('新'))
  await useTabBarStore().refresh()
  expect(names()).toEqual(['旧'])
  // The reload sets the known version to 0, which switches off the comparison of 4 with 4.
  events.emit('reloadPageData')
  await expect.poll(names).toEqual(['新'])
})

it.each([[], [entry('关闭', 1, { status: 0 })]])(
  'keeps our own list when the tenant shows nothing',
  async (...data) => {
    answer(2, ...data)
    await useTabBarStore().refresh()
    expect(useTabBarStore().items).toEqual(builtinTabItems)
    // A list with nothing to show is turned down before anything is written.
    expect(storage.get('CACHED_TAB_LIST_V3')).toBeUndefined()
  },
)
