import { refundFailedJobs } from './jobs'
import { sample } from './samples'
import { clientNamed, createAccount, newId, timeOf, type Account } from './state'
import { videoMethods } from './video'

/** Works of the last days, oldest first: minutes ago, project, type, prompt. */
const works: [number, string, string, string][] = [
  [2980, 'gpt_image', 'image', '护肤精华瓶立在圆台上，树影与晨光'],
  [2870, 'grok', 'video', '落日下帆船驶过金色海面，镜头缓缓推近'],
  [1500, 'banana', 'image', '把产品放进雪山湖边（生成失败）'],
  [1440, 'banana', 'image', '水墨山水，红日，江上一叶小舟'],
  [95, 'wanxiang', 'video', '小猫玩偶抬头看镜头'],
  [40, 'banana', 'image', '戴围巾的小猫玩偶，纯色背景，柔和棚拍光'],
  [0, 'design', 'image', '奶油风客厅，落地窗外是清晨的树影'],
]

function addWork(account: Account, [minutes, project, type, prompt]: (typeof works)[number]) {
  const { client } = account
  const body = { project, type, prompt, model: project, points_cost: 10 }
  videoMethods['Video.Create']!({ account, client, body, now: timeOf(client), site: '' })
  const job = account.jobs[0]!
  for (const time of ['createdAt', 'startedAt', 'readyAt'] as const) job[time] -= minutes * 60_000
}

/** The library holds each of them several times, so that it takes more than one page. */
const assets = [
  ...['cat-1.webp', 'serum.webp', 'clip-sea.mp4', 'girl.webp', 'room.webp', 'lake.webp', 'toy.webp'],
  ...['neon.webp', 'clip-cat.mp4', 'donut.webp', 'moon.webp', 'ink.webp', 'sea.webp'],
]

const asset = (file_name: string) => ({
  id: newId(),
  file_url: sample(file_name),
  thumb_url: sample(file_name.replace('.mp4', '.webp')),
  file_type: file_name.endsWith('.mp4') ? 'video' : 'image',
  file_name,
  file_ext: file_name.split('.')[1]!,
  file_size_text: '0.01 MB',
  created_at: '2026-12-20 10:24:00',
  folder: '',
})

/** The account of everyone who opens the demonstration, and its code, which never runs out. */
export function prepareDemonstration() {
  const phone = '13800138000'
  const code = '246810'
  const client = clientNamed('')
  client.codes.set(phone, { code, expiresAt: Infinity })
  const account = createAccount(client, {
    phone,
    nickname: '林小满',
    level: 3,
    productions: 20,
    points: 1000,
    unread: 3,
  })
  for (const work of works) addWork(account, work)
  account.assets = Array.from({ length: 64 }, (_, index) => asset(assets[index % assets.length]!))
  refundFailedJobs(account)
  account.points = 1286
  return { phone, code }
}
