/*
 * Each sample record passes through readTask and normalizeWorkItem before promptOf sees it, so the
 * cases cover the reading of a record together with the choice of its prompt.
 */
import { expect, it } from 'vitest'
import { normalizeWorkItem } from '@/works/readWork'
import { readTask } from '@/works/records'
import { promptOf } from './templateOf'

const params = (order: object) => ({ request_params: JSON.stringify(order) })
/**
 * The "shots" key alone is enough for an empty prompt, with or without a think tag.
 */
const record = '```json\n{ "video_type": "口播", "shots": [{ "shot_no": 1 }] }\n```'

it.each([
  { of: 'a video', work: params({ prompt: '海边的猫' }), prompt: '海边的猫' },
  {
    of: 'a video whose order is a record',
    work: { prompt: '{"scene": "海边"}' },
    prompt: '{"scene": "海边"}',
  },
  { of: 'a comic', work: { project_code: 'comic', prompt: '从前' }, prompt: '' },
  {
    of: 'a copied film',
    work: { project_code: 'hotcopy', prompt: `<think>先看画面</think>${record}` },
    prompt: '',
  },
  { of: 'one that was copied without a thought', work: { prompt: record }, prompt: '' },
])('others read "$prompt" as the prompt of $of', ({ work, prompt }) => {
  // The case is spread last, so its fields win over the defaults.
  expect(promptOf(normalizeWorkItem(readTask({ id: 1, status: 'success', ...work })))).toBe(prompt)
})
