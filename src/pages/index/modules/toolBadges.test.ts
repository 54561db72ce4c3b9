/*
 * Checks which badge a tool gets, by the tenant's choice, the service's flag or its age, and how
 * many automatic ones a page may show.
 */
import { describe, expect, it, vi } from 'vitest'
import { type GridMenuItem, toolBadges } from './toolBadges'

// Age is measured against Date.now(), so the clock stands still here: the week reaches back to
// noon on 3 May, and one second decides between the two rows around it.
vi.useFakeTimers({ now: new Date('2026-05-10T12:00:00+08:00') })
const tool = (fields: Partial<GridMenuItem>): GridMenuItem => ({ id: 1, name: '工具', ...fields })
const textOf = (fields: Partial<GridMenuItem>) => toolBadges([tool(fields)])[0]?.text

describe('the badge of a tool', () => {
  it.each([
    { fields: { badge: ' HOT_EN ' }, text: 'HOT' },
    { fields: { badge: 'sale', is_new: '1' }, text: '新' },
    { fields: { badge: '', create_time: '2026-05-10 09:00:00' }, text: undefined },
    { fields: { is_new: 0, create_time: '2026-05-10 09:00:00' }, text: undefined },
    { fields: { create_time: '2026-05-03 12:00:01' }, text: '新' },
    { fields: { createTime: '2026-05-03 11:59:59' }, text: undefined },
    { fields: { create_time: 1778380000 }, text: '新' },
    { fields: { create_time: 'soon' }, text: undefined },
  ])('of $fields is $text', ({ fields, text }) => {
    expect(textOf(fields)).toBe(text)
  })

  it('is given to no more than two tools that nobody has chosen', () => {
    const isNew = tool({ is_new: 1 })
    const badges = toolBadges([isNew, tool({ badge: 'vip' }), isNew, isNew, isNew])
    // The chosen badge doesn't use up the allowance, so the third tool still gets the second
    // automatic one.
    expect(badges.map((badge) => badge?.text)).toEqual(['新', '会员', '新', undefined, undefined])
  })
})
