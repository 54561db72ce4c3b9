/*
 * Supplies the prompts and skills that the first screen offers. Built-in lists, the config cached
 * in storage and the service's answer all pass through `merge`, which picks a source for each of
 * the two lists. `useHomeConfig` fills its ref from the cache at once, so something can be shown
 * before a request; nothing is fetched until `refresh` is called, which also writes the cache for
 * the next start.
 */
import { shallowRef } from 'vue'
import { askRecord } from '@/service/askService'
import { storage } from '@/shell/storage'
import { asRecord, asText, type Fields, isRecord, rowsOf } from '@/utils/values'

/** Something that could be asked. */
export interface Prompt {
  icon: string
  text: string
  /** Ready speech, and the reply that it reads. */
  audio?: string
  reply?: string
}
/** Something that the assistant can do. */
export interface Skill {
  icon: string
  name: string
  desc: string
  prompt: string
}

const prompts: Prompt[] = [
  { icon: '问', text: '帮我解释一下什么是…' },
  { icon: '写', text: '帮我写一段自我介绍' },
  { icon: '译', text: '帮我把这段话翻译成英文' },
  { icon: '总', text: '帮我把这段内容总结成要点' },
  { icon: '想', text: '给我几个解决思路' },
]
const skills: Skill[] = [
  {
    icon: '问',
    name: '知识问答',
    desc: '概念解释、原理拆解',
    prompt: '帮我解释一下这个概念，先说结论再展开',
  },
  { icon: '写', name: '写作润色', desc: '文章、邮件、自我介绍', prompt: '帮我写一段自我介绍，口语化一点' },
  { icon: '译', name: '翻译', desc: '中英互译、多语种', prompt: '帮我把下面这段话翻译成英文' },
  {
    icon: '总',
    name: '总结提炼',
    desc: '要点、摘要、大纲',
    prompt: '帮我把下面这段内容总结成 5 条要点',
  },
  {
    icon: '改',
    name: '改写扩写',
    desc: '降重、扩写、精简',
    prompt: '帮我把这段文字润色改写一下，保持原意',
  },
  {
    icon: '想',
    name: '头脑风暴',
    desc: '点子、思路、方案',
    prompt: '围绕这个主题给我 5 个不同的思路，附简短说明',
  },
]

const cacheKey = 'assistant_home_config_v1'

const readPrompt = (row: Fields): Prompt => ({
  icon: asText(row.icon) || '问',
  text: asText(row.text),
  audio: asText(row.audio),
  reply: asText(row.reply),
})
const readSkill = (row: Fields): Skill => ({
  icon: asText(row.icon) || '问',
  name: asText(row.name),
  desc: asText(row.desc),
  prompt: asText(row.prompt),
})
/** What is missing stays as it was. */
function merge(config: Fields, old = { prompts, skills }) {
  // Rows without text go before the length is looked at, so three blank prompts count as none and
  // `old` is used.
  const own = rowsOf(config.prompts)
    .map(readPrompt)
    .filter(({ text }) => text)
  const templates = rowsOf(config.templates)
    .map(readSkill)
    .filter(({ prompt }) => prompt)
  return { prompts: own.length ? own : old.prompts, skills: templates.length ? templates : old.skills }
}

function readCache(): Fields {
  const stored = storage.get(cacheKey)
  try {
    const record = asRecord(typeof stored === 'string' ? JSON.parse(stored) : stored)
    // `refresh` stores `{ ts, data }`, so the config sits one level down; a record without such a
    // `data` is taken as the config itself.
    return isRecord(record.data) ? record.data : record
  } catch {
    return {}
  }
}

/** What the first screen proposes: the tenant's, as last known, or our own. */
export function useHomeConfig() {
  // Shallow: a view notices only a new value as a whole, not a change inside it.
  const home = shallowRef(merge(readCache()))
  async function refresh() {
    const data = await askRecord('AIAssistant.getHomeConfig', {}, { verb: 'post' }).catch(
      () => ({}) as Fields,
    )
    // A failed request has become `{}` and ends here too, so view and cache keep what they had.
    if (!rowsOf(data.prompts).length) return
    home.value = merge(data)
    storage.set(cacheKey, { ts: Math.floor(Date.now() / 1000), data })
  }
  return { home, refresh }
}
