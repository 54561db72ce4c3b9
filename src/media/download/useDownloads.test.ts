/*
 * Drives useDownloads from the first tap to the closed card, with network, album, dialogs and
 * clock all faked. The words in an address decide both its download and its fate in the album,
 * because the downloaded file's path is the address itself. Each test calls start() for fresh
 * fakes and records, begins a run without awaiting it, moves the clock and then reads what was
 * asked, saved and said.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure } from '@/shell/failure'
import { media } from '@/shell/media'
import { net } from '@/shell/net'
import { useDownloads } from './useDownloads'

/** Words in an address tell what becomes of it: the download is "slow", "lost" or "gone" (404). */
function transfer(url: string) {
  // The executor below runs at once and puts the real abort here; the wrapper in the result looks
  // it up when called. A "slow" download settles in no other way.
  let abort = () => {}
  const result = new Promise<{ statusCode: number; filePath: string }>((resolve, reject) => {
    abort = () => reject(new ShellFailure('download', 'abort'))
    if (url.includes('lost')) reject(new ShellFailure('download', 'timeout'))
    else if (!url.includes('slow')) resolve({ statusCode: url.includes('gone') ? 404 : 200, filePath: url })
  })
  return Object.assign(result, { abort: () => abort() })
}

/** The album is "closed" to the app, has no room for what is "big", or is "silent". */
async function takeIntoAlbum(path: string) {
  if (path.includes('closed')) throw new ShellFailure('saveFile', 'auth deny')
  if (path.includes('big')) throw new ShellFailure('saveFile', 'no space')
  if (path.includes('silent')) await new Promise(() => {})
}

const at = (name: string) => `https://media.test/${name}`

/**
 * Sets up one page with its own records. They must be made per test, since all spies are restored
 * afterwards. Unlike separate lists of calls, `said` keeps toasts and modals in the order the user
 * meets them.
 */
function start() {
  const asked: string[] = []
  const saved: string[] = []
  const said: string[] = []
  vi.spyOn(net, 'download').mockImplementation(({ url }) => {
    asked.push(url)
    return transfer(url)
  })
  vi.spyOn(media, 'saveFile').mockImplementation(async (path, name) => {
    await takeIntoAlbum(path)
    // Reached only when the album has taken the file, so refused and silent ones leave no name.
    saved.push(name!)
  })
  vi.spyOn(dialogs, 'toast').mockImplementation(({ title }) => void said.push(title))
  vi.spyOn(dialogs, 'modal').mockImplementation(async ({ content }) => {
    said.push(content!)
    // The user agrees to every question: a link offered is copied, and a cancel is confirmed.
    return { confirm: true, text: '' }
  })
  const copyText = vi.spyOn(device, 'copyText').mockResolvedValue()
  const card = {
    isOpen: false,
    open: () => void (card.isOpen = true),
    close: () => void (card.isOpen = false),
  }
  // The scope stands in for a page's component, so that leave() can end it as unmounting would.
  const scope = effectScope()
  const downloads = scope.run(() => useDownloads(card))!
  return { ...downloads, asked, saved, said, copyText, card, leave: () => scope.stop() }
}

beforeEach(() => {
  vi.useFakeTimers({ now: 7 })
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})
/**
 * The async form lets promises settle between timers. One second is far below the album's 20, so a
 * "silent" file is still being saved afterwards.
 */
const wait = () => vi.advanceTimersByTimeAsync(1000)

const useLink = '无法直接保存，已为您复制下载链接，请在手机浏览器中打开并长按保存'

describe('one file', () => {
  // The dot in "sign=a.b" must not count as an ending. Without a usable ending the kind decides:
  // "clip.bin" as a video becomes mp4, and "cover" without a kind becomes jpg.
  it.each([
    { file: 'CLIP.MP4?sign=a.b', name: 'vesk_7.mp4' },
    { file: 'cover', name: 'vesk_7.jpg' },
    { file: 'song', kind: 'audio' as const, name: 'vesk_7.mp3' },
    { file: 'clip.bin', kind: 'video' as const, name: 'vesk_7.mp4' },
  ])('$file is saved as $name', async ({ file, kind, name }) => {
    const { downloadStart, saved, said, card } = start()
    const saving = downloadStart(at(file), kind)
    // Checked before any waiting: the card opens within the call itself.
    expect(card.isOpen).toBe(true)
    await wait()
    expect(await saving).toBe(true)
    expect(saved).toEqual([name])
    expect(said).toEqual(['保存成功'])
    expect(card.isOpen).toBe(false)
  })

  // A server that answers 404 gets a plain message; a broken connection or a refusing album also
  // offers the link.
  it.each([
    ['gone.png', ['下载失败(404)']],
    ['lost.png', ['下载失败，请检查网络后重试', '链接已复制']],
    ['big.png', [useLink, '链接已复制']],
  ])('%s ends in %j', async (file, texts) => {
    const { downloadStart, said, card } = start()
    const saving = downloadStart(at(file))
    await wait()
    expect(await saving).toBe(false)
    expect(said).toEqual(texts)
    expect(card.isOpen).toBe(false)
  })

  it('a video that cannot be saved is taken from two other forms of its address', async () => {
    const { downloadStart, asked, said, copyText } = start()
    void downloadStart(at('big.mp4?sign=1'))
    await wait()
    // All three forms contain "big", so the album refuses each in turn. The link copied in the end
    // is the address first given.
    expect(asked).toEqual([at('big.mp4?sign=1'), at('big.mp4'), 'http://media.test/big.mp4?sign=1'])
    expect(said).toEqual([useLink, '链接已复制'])
    expect(copyText).toHaveBeenCalledWith(at('big.mp4?sign=1'))
  })

  it('an album that never answers has 20 seconds', async () => {
    const { downloadStart, asked, said, state } = start()
    void downloadStart(at('clip.mp4?silent'))
    await wait()
    expect(state).toMatchObject({ phase: 'saving', percent: 100 })
    // The clock now stands beyond the 20 seconds counted from the first try. The second form,
    // "clip.mp4", lacks the word "silent" and is saved, so the third is never asked for.
    await vi.advanceTimersByTimeAsync(20_000)
    expect(asked).toHaveLength(2)
    expect(said).toEqual(['保存成功'])
  })
})

describe('a batch', () => {
  it.each([
    [['a', 'b', 'c'], '已保存 3 张到相册'],
    [['a', 'gone', 'b', 'c'], '已保存 3 张，1 张失败'],
    [['gone', 'big'], '保存失败，请重试'],
    [
      ['a', 'b', 'closed', 'c', 'd'],
      '已保存 2 张。保存剩余图片需要访问您的相册，请开启相册权限后重试。（也可逐张打开图片后长按保存）',
    ],
  ])('of %j ends in "%s"', async (files, text) => {
    const { downloadBatch, said, card } = start()
    // The empty address is dropped before counting; otherwise the first row would report a failure
    // beside its 3 saved files.
    void downloadBatch(['', ...files.map(at)])
    await wait()
    expect(said).toEqual([text])
    expect(card.isOpen).toBe(false)
  })

  it('without files opens no card', () => {
    const { downloadBatch, said, card } = start()
    void downloadBatch([''])
    // No wait is needed, as the message comes within the call.
    expect(said).toEqual(['暂无可保存的图片'])
    expect(card.isOpen).toBe(false)
  })
})

describe('a run that is ended', () => {
  const question = '是否确认取消？'

  it.each([
    { when: 'while it downloads', files: ['slow.mp4'], texts: [question] },
    { when: 'while it is being saved', files: ['silent.mp4'], texts: [question] },
    { when: 'in a batch', files: ['a', 'b', 'slow'], texts: [question, '已停止，已保存 2 张'] },
  ])('by the user $when closes the card and reports no failure', async ({ files, texts }) => {
    const { downloadStart, downloadBatch, cancel, asked, said, card } = start()
    void (files.length > 1 ? downloadBatch(files.map(at)) : downloadStart(at(files[0]!)))
    await wait()
    await cancel()
    expect(card.isOpen).toBe(false)
    // Outlasts the album's 20 seconds. Had the run for "silent.mp4" gone on, it would have asked
    // for the http form by now and `asked` would hold two.
    await vi.advanceTimersByTimeAsync(30_000)
    expect(said).toEqual(texts)
    expect(asked).toHaveLength(files.length)
  })

  it.each([
    { what: 'a file', files: ['slow.png'], texts: [] },
    { what: 'a batch', files: ['a', 'slow'], texts: ['已停止，已保存 1 张'] },
  ])('by a newer one leaves the card to it: $what', async ({ files, texts }) => {
    const { downloadStart, downloadBatch, state, said, card } = start()
    void (files.length > 1 ? downloadBatch(files.map(at)) : downloadStart(at(files[0]!)))
    await wait()
    // The newer run takes over while "slow" is still pending. The older one may report its saved
    // count, but must neither close the card nor touch the state.
    void downloadStart(at('slow.mp4'))
    await wait()
    expect(card.isOpen).toBe(true)
    expect(state).toMatchObject({ kind: 'video', phase: 'downloading', total: 1 })
    expect(said).toEqual(texts)
  })

  it('by leaving the page stays silent', async () => {
    const { downloadStart, said, leave } = start()
    void downloadStart(at('slow.png'))
    // Leaves while the download is still pending, without the question that cancel asks.
    leave()
    await wait()
    expect(said).toEqual([])
  })
})
