/*
 * States which text of a shot a batch is ordered with: the one in its editor, or else its stored
 * description. Task creation and polling are mocked, so the sent body can be read from the mock.
 */
import { expect, it, vi } from 'vitest'
import { createTask } from '@/service/tasks'
import { useClips } from './clips'
import type { DramaDesk } from './desk'
import { dramaOf } from './drama'

vi.mock('@/service/tasks', () => ({ createTask: vi.fn(async () => ({ id: 'c1' })) }))
vi.mock('@/studio/workbench/useFollowedParts', () => ({ useFollowedParts: () => () => {} }))
vi.mock('./charges', () => ({
  inTurn: (work: () => Promise<unknown>) => work(),
  pay: async (_order: unknown, _till: unknown, submit: () => Promise<unknown>) => {
    await submit()
    return true
  },
}))

const desk = {
  clipPrice: () => 15,
  orderOf: async (item: object) => item,
  save: async () => {},
  readAgain: async () => {},
  isDropped: () => false,
} as unknown as DramaDesk

it('a batch is made with the descriptions that stand in the editors', async () => {
  // The draft '海边的猫 ' is expected without its trailing space, the empty draft gives way to '山',
  // and a shot without a draft keeps '湖'.
  const shots = [
    { description: '海', _editDesc: '海边的猫 ' },
    { description: '山', _editDesc: '' },
    { description: '湖' },
  ]
  const clips = useClips(dramaOf({ task_id: 1, data: { shots } }), desk)
  await clips.makeAll()
  const { body } = vi.mocked(createTask).mock.lastCall![0]
  const sent = JSON.parse(String(body!.shots)) as { description: string }[]
  expect(sent.map(({ description }) => description)).toEqual(['海边的猫', '山', '湖'])
})
