/*
 * Sends answers of the service through the whole way to the result page: `readAnswer` packs them
 * into a route, `parseQuery` unpacks its query and `readQuery` turns that into what is shown.
 * Comparing just the two ends checks that encoding and decoding fit together.
 */
import { expect, it } from 'vitest'
import { parseQuery } from '@/shell/pages'
import { readAnswer, readQuery } from './cleanMedia'

/** What the result page shows, or why it does not open. */
function shown(answer: Record<string, unknown>) {
  const result = readAnswer(answer)
  // Splitting at the question mark works because those inside the addresses are encoded; a text
  // instead of a route is the reason for refusing.
  return typeof result === 'string' ? result : readQuery(parseQuery(result.route.split('?')[1]!))
}
/**
 * The `%2B` and `&` in the address, like the bare `%` in a title below, would be damaged if
 * encoded once too little or too often.
 */
const video = {
  isSet: false,
  title: '去水印视频',
  url: 'https://a.b/1.mp4?sign=%2B&x=1',
  cover: '',
  images: [],
}
/**
 * The second and third entries have no usable address and must vanish, leaving the first and the
 * last.
 */
const images = [
  { url: 'https://a.b/1.jpg?a=1&b=%20' },
  { url: '' },
  { other: 1 },
  { url: 'https://a.b/2.jpg' },
]

it.each([
  { brings: 'a video', answer: { data: { video_url: video.url } }, page: video },
  {
    brings: 'a video one level higher, whose title is the message',
    answer: { video_url: video.url, message: '海边 100%', data: { cover_url: 'https://a.b/1.jpg' } },
    page: { ...video, title: '海边 100%', cover: 'https://a.b/1.jpg' },
  },
  {
    brings: 'a video and pictures, of which the video counts',
    answer: { data: { video_url: video.url, images } },
    page: video,
  },
  {
    brings: 'the pictures of a post',
    answer: { data: { images, title: '随手拍' } },
    page: { isSet: true, title: '随手拍', url: '', cover: '', images: [images[0]!.url, images[3]!.url] },
  },
  {
    brings: 'an unknown format',
    answer: { data: { _code_204: 1, video_url: video.url } },
    page: '暂不支持该视频格式，请尝试其他链接',
  },
  { brings: 'nothing', answer: { data: null }, page: '未获取到视频或图片，请检查链接是否正确' },
])('a link that brings $brings', ({ answer, page }) => {
  expect(shown(answer)).toEqual(page)
})

it('a damaged address of a set shows an empty one', () => {
  expect(readQuery({ type: 'images', images: '[{' })).toMatchObject({ isSet: true, images: [] })
})
