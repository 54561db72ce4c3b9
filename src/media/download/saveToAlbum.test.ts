/*
 * Checks the two ways into the album: saveToAlbum for one file, and savePictures for several that
 * were made on the phone. Download and album are faked per case, and the toasts, modals and saved
 * handles are read back from the spies. Only Date is faked, so file names carry the time 7 while
 * the pauses between pictures really pass.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure } from '@/shell/failure'
import { handleOf } from '@/shell/files'
import { media } from '@/shell/media'
import { net } from '@/shell/net'
import { phone } from '@/shell/phone'
import { savePictures, saveToAlbum } from './saveToAlbum'

const toast = vi.spyOn(dialogs, 'toast')
const modal = vi.spyOn(dialogs, 'modal')
/**
 * This spy lets the real call through. It fails in the tests, which is why the closed album ends
 * in the toast with the settings text.
 */
const openAppSettings = vi.spyOn(phone, 'openAppSettings')
const saveFile = vi.spyOn(media, 'saveFile')
const download = vi.spyOn(net, 'download')

const address = 'https://media.test/1.png'
const settings = '请在系统设置里开启相册权限'
const words = { done: '已保存到相册', notLoaded: '请预览后长按保存', notFound: '图片不存在', name: 'cert' }

beforeEach(() => {
  vi.useFakeTimers({ now: 7, toFake: ['Date'] })
  vi.spyOn(console, 'warn').mockReturnValue()
  toast.mockClear()
  modal.mockClear().mockResolvedValue({ confirm: true, text: '' })
  openAppSettings.mockClear()
})

// Each row breaks one step. "no space" reads as the usual text for a failed save, since the words
// given here leave notSaved out.
it.each([
  { when: 'all goes well', says: [words.done], isSaved: true },
  { when: 'the connection breaks', lost: 'timeout', says: [words.notLoaded] },
  { when: 'the server has no such file', status: 404, says: [words.notFound] },
  { when: 'the phone is full', refused: 'no space', says: ['保存失败'] },
  { when: 'the album is closed to the app', refused: 'auth deny', says: [settings], opensSettings: true },
])('when $when, the user reads $says', async ({ lost, status = 200, refused, says, ...ends }) => {
  const reply = lost
    ? Promise.reject(new ShellFailure('download', lost))
    : Promise.resolve({ statusCode: status, filePath: 'blob:1' })
  download.mockReturnValue(Object.assign(reply, { abort() {} }))
  if (refused) saveFile.mockRejectedValue(new ShellFailure('saveFile', refused))
  else saveFile.mockResolvedValue()

  expect(await saveToAlbum(address, words)).toBe(ends.isSaved ?? false)
  expect(toast.mock.calls.map(([{ title }]) => title)).toEqual(says)
  expect(openAppSettings).toHaveBeenCalledTimes(ends.opensSettings ? 1 : 0)
  if (ends.isSaved) expect(saveFile).toHaveBeenCalledWith('blob:1', 'cert_7.png')
})

it('a picture that was drawn on the phone is saved as it is', async () => {
  // The cases above have used this spy, and beforeEach does not clear it.
  download.mockClear()
  saveFile.mockResolvedValue()
  // A handle shows no ending, so ".png" has to come from the name of the file behind it.
  const drawn = handleOf(new File(['x'], 'poster.png'))
  expect(await saveToAlbum(drawn)).toBe(true)
  expect(saveFile).toHaveBeenCalledWith(drawn, 'vesk_7.png')
  expect(download).not.toHaveBeenCalled()
})

// An empty text lets that picture in, and pictures beyond the list are let in too. With '' and
// 'auth deny' the first is saved, the second ends the run and the third is never tried, so 2 and 3
// are left.
it.each([
  { when: 'all are taken', refused: [], says: '都在相册里', next: [1, 2, 3] },
  { when: 'one is not', refused: ['', 'no space'], says: '已保存 2 张，1 张失败', next: [2] },
  {
    when: 'none is',
    refused: ['no space', 'no space', 'no space'],
    says: '保存失败，请重试',
    next: [1, 2, 3],
  },
  {
    when: 'the album is closed',
    refused: ['', 'auth deny'],
    asks: '已保存 1 张。保存剩余图片需要访问您的相册',
    next: [2, 3],
  },
])('of several pictures, a second tap saves $next when $when', async ({ refused, says, asks, next }) => {
  saveFile.mockReset().mockResolvedValue()
  for (const reason of refused)
    if (reason) saveFile.mockRejectedValueOnce(new ShellFailure('saveFile', reason))
    else saveFile.mockResolvedValueOnce()
  // Both runs must get the same handles in the same order, as the joined list is the key to what
  // is still missing.
  const drawn = ['1.png', '2.png', '3.png'].map((name) => handleOf(new File(['x'], name)))
  await savePictures(drawn, { running: '保存中', done: '都在相册里' })
  expect(toast.mock.calls.map(([{ title }]) => title)).toEqual(says ? [says] : [])
  expect(modal.mock.calls.map(([{ content }]) => content)).toEqual(
    asks ? [expect.stringContaining(asks)] : [],
  )

  // Clears the calls but keeps the accepting default; the refusals were used up in the first run.
  saveFile.mockClear()
  await savePictures(drawn, { running: '保存中', done: '都在相册里' })
  expect(saveFile.mock.calls.map(([path]) => drawn.indexOf(path) + 1)).toEqual(next)
})
