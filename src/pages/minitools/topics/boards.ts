import { askRecord } from '@/service/askService'
import { storage } from '@/shell/storage'
import { formatDateTime } from '@/utils/time'
import { asNumber, asRecord, asText, rowsOf } from '@/utils/values'
import type { BilledTool } from '../frame/useToolboxBilling'
import { cutText } from '../parts/handOver'
import { formatHeat } from './analysis'

export interface Channel {
  key: string
  name: string
}

/** Something that people talk about, wherever it comes from. */
export interface Topic {
  title: string
  /** Name of the channel. */
  channel: string
  desc: string
  /** What the list shows beside it. */
  heat?: number
  tag?: string
  trend?: string
  time?: string
  outlet?: string
  /** Under its title in the sheet, behind the channel and its place. */
  facts: string[]
  /** Where it comes from, for the analysis. */
  source: string
  /** What the assistant gets to know besides the topic and the channel. */
  query: Record<string, string>
}

export interface Board {
  /** Names the list that these topics belong to. */
  channel: string
  topics: Topic[]
  /** "HH:MM", or empty. */
  time: string
}

/** One of the two pages with topics: what it asks the service for, and in which words. */
export interface BoardKind {
  title: string
  from: 'hot' | 'news'
  tool: BilledTool
  channels: Channel[]
  /** Replaces the channels when the service has its own. */
  loadChannels?: () => Promise<Channel[]>
  load: (channel: Channel) => Promise<Board>
  /** What was seen a moment ago. */
  recall?: (channel: Channel) => Board | undefined
  /** The topics of the last channel stay, dimmed, until the next ones are there. */
  keepsRows?: boolean
  empty: string
  retry: string
}

const clockTime = (seconds: unknown) => formatDateTime(seconds).slice(11)

const cacheKey = (channel: Channel) => `toolbox_hot_${channel.key}`
const freshFor = 1_800_000

function hotBoard(channel: Channel, list: unknown, updatedAt: unknown): Board {
  const topics = rowsOf(list).map((item): Topic => {
    const heat = asNumber(item.hot)
    return {
      title: asText(item.title),
      channel: channel.name,
      desc: asText(item.desc),
      heat,
      tag: asText(item.tag),
      trend: asText(item.trend),
      facts: [`热度 ${formatHeat(heat)}`],
      source: channel.name,
      query: { hot: heat ? formatHeat(heat) : '' },
    }
  })
  return { channel: channel.key, topics, time: clockTime(updatedAt) }
}

/** Without its seconds. */
const shortTime = (time: unknown) => asText(time).replace(/:\d{2}$/, '')

export const boardKinds = {
  hot: {
    title: '今日热搜',
    from: 'hot',
    tool: { cat: 'text', toolId: 'hot_analyze', toolName: '热搜选题拆解' },
    channels: [
      { key: 'douyin', name: '抖音' },
      { key: 'weibo', name: '微博' },
      { key: 'toutiao', name: '头条' },
      { key: 'network', name: '全网' },
      { key: 'baidu', name: '百度' },
    ],
    async loadChannels() {
      const { sources } = await askRecord('Tool.HotSources')
      return rowsOf(sources).map(({ key, name }) => ({ key: asText(key), name: asText(name) }))
    },
    async load(channel) {
      const { list, updated_at } = await askRecord('Tool.HotList', { source: channel.key, limit: 30 })
      if (rowsOf(list).length)
        storage.set(cacheKey(channel), { list, updated_at: asNumber(updated_at), ts: Date.now() })
      return hotBoard(channel, list, updated_at)
    },
    recall(channel) {
      const { list, updated_at, ts } = asRecord(storage.get(cacheKey(channel)))
      const age = Date.now() - asNumber(ts)
      return ts && age < freshFor && rowsOf(list).length ? hotBoard(channel, list, updated_at) : undefined
    },
    keepsRows: true,
    empty: '当前没有可展示的话题',
    retry: '重新加载',
  },
  news: {
    title: '资讯选题',
    from: 'news',
    tool: { cat: 'text', toolId: 'news_analyze', toolName: '资讯选题拆解' },
    channels: [
      { key: 'bulletin', name: '每日简报' },
      { key: 'social', name: '社会新闻' },
      { key: 'internet', name: '互联网' },
    ],
    async load(channel) {
      const { list, updated_at } = await askRecord('Tool.News', { type: channel.key })
      const topics = rowsOf(list).map((item): Topic => {
        const [outlet, time] = [asText(item.source), shortTime(item.time)]
        return {
          title: asText(item.title),
          channel: channel.name,
          desc: asText(item.desc),
          time,
          outlet,
          facts: [outlet || time].filter(Boolean),
          source: outlet || channel.name,
          query: { src: outlet },
        }
      })
      return { channel: channel.key, topics, time: clockTime(updated_at) }
    },
    empty: '这个频道暂时没有可用的资讯',
    retry: '重新获取',
  },
} satisfies Record<string, BoardKind>

/** What the assistant is asked about a topic. */
export const assistantQuery = ({ from }: BoardKind, { title, channel, query }: Topic) => ({
  from,
  topic: cutText(title, 120),
  channel,
  ...query,
})
