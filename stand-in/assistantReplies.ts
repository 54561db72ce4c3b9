/** What the assistant answers. Some words in a question steer it; README.md lists them. */
interface Turn {
  role: string
  content: string
}
export interface ChatBody {
  message: string
  images: string[]
  history: Turn[]
  searches: boolean
  isCreative: boolean
}

const steps = `好的，分三步来：

1. **定主题**：一句话说清楚想要什么
   - 给谁看
   - 在哪里发
2. **写提示词**：主体、场景、光线

3. **选尺寸**：竖屏 \`9:16\`，横屏 \`16:9\``

const table = `| 平台 | 时长 | 封面 |
|---|---|---|
| 短视频 | 15–30 秒 | 竖版 |
| 公众号 | 不限 | 横版 |

> 价格以页面为准，例如 ¥12.5 一次。`

const code = `用这几行就可以：

\`\`\`js
// 数一数字数
const count = (text) => [...text].length
console.log(count('海边的猫')) // 4
\`\`\``

const paragraph =
  '海边的清晨很安静，潮水一点点退去，留下细细的纹路。一只橘猫踩着湿沙走来，停在最亮的那片水光前，回头看了看镜头。'

/** The studio that fits a wish, offered below the answer. */
const studios: [words: RegExp, code: string, title: string, route: string][] = [
  [/歌|音乐/, 'music', 'AI 音乐', '/pages/music/index'],
  [/提取文案/, 'extract_text', '文案提取', '/pages/video-text/extractText'],
  [/视频|短片/, 'kling', '可灵视频', '/pages/video/kling'],
  [/图|画|海报/, 'banana', 'AI 生图', '/pages/image/banana'],
]
/**
 * The first fitting row wins, so the order of studios matters: "给视频配音乐" names both video and music
 * and gets music, whose row stands first. The pattern for pictures matches single common
 * characters and therefore comes last.
 */
export function studioFor({ message }: Pick<ChatBody, 'message'>) {
  const found = studios.find(([words]) => words.test(message))
  if (!found) return undefined
  const [, module_code, module_title, route] = found
  return { module_code, module_title, route, prompt: message }
}

const invitation =
  '好的，先把想法说清楚，再交给 AI 来做：\n\n1. **主体**：谁或什么\n2. **场景**：在哪里、什么时间\n3. **光线**：晨光、棚拍光还是霓虹\n\n我已经帮你写好一段提示词，点下面的卡片就能开始。'

export function replyTo({ message, images, history, searches, isCreative }: ChatBody): string {
  // No images gives 0, which the filter drops just like false. Two images with search on lead to
  // "（我看到了 2 张图片，已联网搜索）" before the answer.
  const facts = [
    images.length && `我看到了 ${images.length} 张图片`,
    searches && '已联网搜索',
    isCreative && '创意模式',
  ].filter(Boolean)
  const begin = facts.length ? `（${facts.join('，')}）\n\n` : ''
  // Tested before the keywords, since the rest of such a message could contain one of them.
  if (message.startsWith('请继续接着我上一条回复写下去')) return `${begin}接着说：${paragraph}`
  // From here the first matching word decides. "画一个表格" gets the table and not the invitation to a
  // studio, because studioFor is asked only after these tests.
  if (/步骤/.test(message)) return begin + steps
  if (/表格/.test(message)) return begin + table
  if (/代码/.test(message)) return begin + code
  if (/长文|写不完/.test(message)) return begin + Array.from({ length: 12 }, () => paragraph).join('\n\n')
  if (/刚才/.test(message)) {
    // Looks back for the latest turn of the user, skipping the assistant's own.
    const last = history.filter(({ role }) => role === 'user').at(-1)
    return `${begin}${last ? `你刚才问的是「${last.content}」。` : '这是我们的第一句话。'}`
  }
  if (studioFor({ message })) return begin + invitation
  return `${begin}关于「${message.slice(0, 30)}」，可以从一个小场景开始：先写一句话，再配一张图，最后让画面动起来。想先做哪一步？`
}

/**
 * The chat stream uses a reply given here as it stands. Prompts without one go through replyTo:
 * "帮我画一只海边的猫" contains 画 and so gets the invitation and the picture studio.
 */
export const homeConfig = {
  prompts: [
    {
      icon: '问',
      text: '你能帮我做什么？',
      reply: '聊天、写作、翻译，还能带你去做图片和视频。',
      audio: '/uploads/speech/welcome.wav',
    },
    { icon: '画', text: '帮我画一只海边的猫' },
    { icon: '写', text: '帮我写一段自我介绍' },
    { icon: '译', text: '帮我把这段话翻译成英文' },
  ],
  templates: [],
}
