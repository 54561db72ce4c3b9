/*
 * Pins how an address is sorted into image, video or audio by the ending of its path, and which
 * previews get a processing step.
 */
import { describe, expect, it } from 'vitest'
import { mediaKind, previewUrl } from './mediaUrl'
import { siteConfig } from './site'

it.each([
  ['https://a.b/c.MP4?sign=x', 'video'],
  ['uploads/song.wav#t=3', 'audio'],
  ['https://a.b/c.png?from=d.mp4', 'image'],
  ['https://a.b/mp4', 'image'],
  ['', 'image'],
])('"%s" is of kind %s', (url, kind) => {
  expect(mediaKind(url)).toBe(kind)
})

describe('the preview of', () => {
  const video = 'x-oss-process=video/snapshot,t_1000,f_jpg,w_400,m_fast'
  const image = 'x-oss-process=image/resize,w_400'
  // Only stored media get a step, joined with `&` after an existing query; a fragment is dropped.
  // A video stored elsewhere has no still, so its preview is empty, while such a picture keeps its
  // address.
  it.each([
    ['/uploads/a.mp4', `${siteConfig.domain}/uploads/a.mp4?${video}`],
    ['https://a.b/uploads/a.mp4?sign=x#t=1', `https://a.b/uploads/a.mp4?sign=x&${video}`],
    ['https://a.b/a.mp4', ''],
    ['https://a.b/uploads/a.png', `https://a.b/uploads/a.png?${image}`],
    ['https://a.b/uploads/a.png?x-oss-process=style/x', 'https://a.b/uploads/a.png?x-oss-process=style/x'],
    ['https://a.b/a.png?x=1', 'https://a.b/a.png?x=1'],
  ])('%s is "%s"', (url, preview) => {
    expect(previewUrl(url)).toBe(preview)
  })
})
