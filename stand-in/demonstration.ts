/*
 * Fills one account with sample data and returns the phone number and code that open it.
 * prepareDemonstration creates the account, lets imported helpers add works, a drama, a team and
 * more, and builds assets and avatars with the small factories here. Those take a new id on each
 * call, so a repeated file name becomes a separate entry. Refunds for failed jobs and the bills
 * come last.
 */
import { addSupport } from './account/support'
import { addProposals } from './home/proposals'
import type { Avatar } from './humans/avatars'
import { ownVoices } from './humans/voices'
import { addTeam } from './points/dealer'
import { addBills } from './points/sampleBills'
import { sample } from './samples'
import { type Asset, clientNamed, createAccount, newId } from './state'
import { addActors } from './studio/actors'
import { addDrama } from './studio/dramas'
import { refundFailedJobs } from './studio/jobs'
import { addWorks } from './works/sampleWorks'

/** The library holds each of them several times, so that it takes more than one page. One is withheld. */
const assets = (
  'cat-1.webp serum.webp clip-sea.mp4 girl.webp room.webp lake.webp toy.webp ' +
  'neon.webp clip-cat.mp4 donut.webp moon.webp ink.webp song-evening.mp3 sea.webp headphones.webp ' +
  'blurred-cat.mp4 subtitled-sea.mp4 subtitled-girl.webp'
).split(' ')

/**
 * The first part found in the name decides: clip-cat.mp4 goes to 小猫系列, while sea.webp fits none
 * and stays without a folder.
 */
const folderOf = (name: string) =>
  [
    ['cat', '小猫系列'],
    ['serum', '产品图'],
    ['donut', '产品图'],
    ['dress', '服装'],
  ].find(([part]) => name.includes(part!))?.[1] ?? ''
/**
 * An ending not listed here counts as an image.
 */
const kinds: Record<string, string> = { mp4: 'video', mp3: 'audio' }

/**
 * A clip is paired with the still of the same name, clip-sea.mp4 with clip-sea.webp; other files
 * serve as their own thumbnail. Names need exactly one dot, because the part after the first is
 * taken as the ending.
 */
const asset = (file_name: string): Asset => ({
  id: newId(),
  file_url: sample(file_name),
  thumb_url: sample(file_name.replace('.mp4', '.webp')),
  file_type: kinds[file_name.split('.')[1]!] ?? 'image',
  file_name,
  file_ext: file_name.split('.')[1]!,
  file_size_text: '0.01 MB',
  created_at: '2026-12-20 10:24:00',
  folder: folderOf(file_name),
  is_blocked: file_name === 'headphones.webp' ? 1 : 0,
})

/**
 * Source type 1 carries a video and type 2 a picture; the other address stays empty.
 */
const avatar = (avatar_name: string, name: string, isPro: boolean, source_type: 1 | 2 = 1): Avatar => ({
  id: newId(),
  avatar_name,
  source_type,
  video_url: source_type === 1 ? sample(`presenter-${name}.mp4`) : '',
  image_url: source_type === 2 ? sample(`presenter-${name}.webp`) : '',
  isPro,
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
    points: 0,
  })
  addWorks(account, 'samples')
  addDrama(account)
  addActors(account)
  addProposals(account)
  addSupport(account)
  addTeam(account)
  // The names must agree with those in folderOf, or filtering by folder finds nothing.
  account.folders = ['产品图', '小猫系列', '直播间布景', '服装']
  // A copy, so that changes to this account's list leave the shared one alone.
  account.voices = [...ownVoices]
  // Goes round the 18 names: 64 is three full rounds and ten more, so the first ten appear four
  // times and the others three times.
  account.assets = Array.from({ length: 64 }, (_, index) => asset(assets[index % assets.length]!))
  account.assets.push(...['red', 'blue', 'green'].map((colour) => asset(`dress-${colour}.webp`)))
  // Five avatars with isPro false, followed by the same five with it true.
  account.avatars = [false, true].flatMap((isPro) => [
    avatar('商务形象A', 'office', isPro),
    avatar('居家直播', 'room', isPro),
    avatar('湖边外景', 'lake', isPro),
    avatar('日常形象', 'daily', isPro),
    avatar('小满的照片', 'daily', isPro, 2),
  ])
  refundFailedJobs(account)
  addBills(account)
  return { phone, code }
}
