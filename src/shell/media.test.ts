/*
 * Runs the real `media` pickers with only the input's `click` replaced, so that a choice arrives
 * in the middle of `pick`, after its listeners are set. What the user would read is taken from the
 * shared `layers.toast`, which keeps its last title from test to test.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { layers } from './dialogs'
import { wasCancelled } from './failure'
import { media, type PickedFile } from './media'

/** Stands for the browser's picker: the user chooses these files, or closes it in a browser that does not tell. */
function choose(...names: string[]) {
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    // An own property hides the prototype's `files`, which takes no plain array. The files have
    // one byte and no type, so `measured` loads nothing and leaves width, height and duration out.
    Object.defineProperty(this, 'files', { value: names.map((name) => new File(['x'], name)) })
    if (names.length) this.dispatchEvent(new Event('change'))
  })
}
afterEach(() => vi.restoreAllMocks())

it('more pictures than allowed: the first ones count, and the user hears of it', async () => {
  choose('1.png', '2.png', '3.png')
  expect((await media.pickImages({ count: 2 })).map(({ name }) => name)).toEqual(['1.png', '2.png'])
  expect(layers.toast).toMatchObject({ open: true, title: '最多选择2张，已保留前2张' })
})

it('a file of another kind is refused here, so that the page has nothing to say', async () => {
  choose('歌.TXT')
  await expect(media.pickFile({ extensions: ['mp3', 'wav'] })).rejects.toSatisfy(wasCancelled)
  expect(layers.toast.title).toBe('请选择 mp3、wav 格式的文件')
  // The ending is compared in lower case and without the query: "歌.wav?sign=1" counts as "歌.wav",
  // yet keeps its full name.
  for (const name of ['歌.MP3', '歌.wav?sign=1']) {
    choose(name)
    await expect(media.pickFile({ extensions: ['mp3', 'wav'] })).resolves.toMatchObject({ name, size: 1 })
  }
})

it('the page refuses a file in its own words, and the user can pick again', async () => {
  choose('大.mp4')
  const refuse = ({ size }: PickedFile) => size > 0 && '视频不能超过100MB'
  await expect(media.pickVideo({ refuse })).rejects.toSatisfy(wasCancelled)
  expect(layers.toast.title).toBe('视频不能超过100MB')
  // An mp4 is also of the wrong kind here, but `refuse` is asked first, so its words win.
  await expect(media.pickFile({ extensions: ['mp3'], refuse })).rejects.toSatisfy(wasCancelled)
  expect(layers.toast.title).toBe('视频不能超过100MB')
})

it('without word from the browser, a touch after the picker closed cancels', async () => {
  // Must come before `pickVideo`, which sets its timer at once.
  vi.useFakeTimers()
  choose()
  const picked = media.pickVideo()
  const touch = () => window.dispatchEvent(new Event('pointerdown'))
  touch() // The second tap of a double tap, before the picker stands.
  await expect(Promise.race([picked, 'open'])).resolves.toBe('open')
  vi.advanceTimersByTime(1000)
  touch()
  await expect(picked).rejects.toSatisfy(wasCancelled)
  vi.useRealTimers()
})
