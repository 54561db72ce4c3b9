import type { Query } from '@/shell/pages'

/** How the tools for trends and news ask about what their user has tapped there. */
const kinds = {
  hot: {
    begin: '刷到这个热搜，想拍成短视频，你先帮我看看值不值得做、怎么拍。',
    topic: '话题',
    channel: '平台',
  },
  news: {
    begin: '看到这条资讯，想做条视频，你先帮我看看值不值得做、从哪切入。',
    topic: '资讯',
    channel: '频道',
  },
}
const wishes = [
  '想听你说三件事：',
  '1）直说，这事现在做还行不行，怎样讲更稳妥、更适合公开发布；',
  '2）给我 3 个具体拍法，各自适合什么账号、看点在哪、大概怎么讲；',
  '3）真动手前，有哪些信息我得自己去确认一下。',
  '稿子先不用写，咱们把方向聊明白就行。',
]

/** The question that another page has prepared in the address; empty when there is none. */
export function buildTopicQuestion({ topic = '', from = '', channel, src, hot }: Query): string {
  const kind = Object.hasOwn(kinds, from) && kinds[from as keyof typeof kinds]
  if (!topic || !kind) return ''
  return [
    kind.begin,
    `${kind.topic}：${topic.slice(0, 120)}`,
    channel && `${kind.channel}：${channel}`,
    src && `来源：${src}`,
    hot && `热度：${hot}`,
    ...wishes,
  ]
    .filter(Boolean)
    .join('\n')
}
