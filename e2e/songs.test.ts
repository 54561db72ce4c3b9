/*
 * Exercises the history of songs: playing, ordering again, deleting, and the messages for lost
 * answers and failures. The tests sign in with enough points for a known number of orders, bring
 * songs into the list, and let the account's pace and runAhead finish them. List length, balance
 * and recorded requests together show whether an order was placed once, twice or not at all.
 */
import { expect, test } from './fixtures'
import { runAhead } from './steps'

test('a song in the history is finished, ordered again and deleted', async ({ page, account }) => {
  await account.signIn({ points: 60, works: 'samples' })
  // Runs before the page's own scripts, so it must be registered before goto. Every player made
  // with new Audio is then collected.
  await page.addInitScript(() => {
    const sounds: HTMLAudioElement[] = []
    const PageAudio = window.Audio
    // A constructor that returns an object hands out that object, so the page receives a genuine
    // audio element and notices no difference.
    window.Audio = function (url?: string) {
      sounds.push(new PageAudio(url))
      return sounds.at(-1)
    } as unknown as typeof Audio
    // True as soon as one collected player is not paused, whatever the buttons on the page say.
    Object.assign(window, { isHeard: () => sounds.some(({ paused }) => !paused) })
  })
  await page.clock.install()
  await page.goto('/h5/#/pages/music/history')
  // Looked up anew at each use, so the counts and first() below follow the list as songs are added
  // and removed.
  const songs = page.getByRole('listitem')
  await expect(songs).toHaveCount(2)
  await expect(songs.getByText('生成中')).toBeVisible()
  await account.speed(60)
  await runAhead(page, expect(songs.getByText('已完成')).toHaveCount(2))

  await songs.first().getByRole('button', { name: '播放' }).click()
  await expect(songs.first().getByRole('button', { name: '停止' })).toBeVisible()

  // The double click must not lead to two orders: after one confirmation there are 3 songs, and 60
  // − 50 = 10 points are left.
  await songs.first().getByRole('button', { name: '重新生成' }).dblclick()
  await expect(page.getByText('消耗 50 积分')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(songs).toHaveCount(3)
  await runAhead(page, expect(songs.getByText('已完成')).toHaveCount(3))
  expect(await account.points()).toBe(10)

  await songs.first().getByRole('button', { name: '播放' }).click()
  // Playback starts a little after the click, hence the polling.
  await expect.poll(() => page.evaluate('isHeard()')).toBe(true)
  await songs.first().getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(songs).toHaveCount(2)
  // An audio element can go on playing after its entry has left the list, so silence is checked
  // separately.
  expect(await page.evaluate('isHeard()')).toBe(false)
})

test('a song is not ordered twice after a lost answer, and its singer stays', async ({ page, account }) => {
  // Enough for three songs at 50 each. Two are paid for and the third is called off, which leaves
  // 50.
  await account.signIn({ points: 150 })
  await account.speed(100)
  await page.goto('/h5/#/pages/music/index')
  await page.getByRole('radio', { name: '男声' }).check()
  await page.getByRole('radio', { name: '自定义歌曲' }).check()
  await page.getByRole('textbox', { name: '歌词内容' }).fill('傍晚的风 翻过旧城墙')
  await page.getByRole('button', { name: /立即生成/ }).click()
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()

  await page.goto('/h5/#/pages/music/history')
  const songs = page.getByRole('listitem')
  const again = songs.last().getByRole('button', { name: '重新生成' })
  // The order reaches the service and only its answer is lost, so the second song must still
  // appear in the list.
  await account.order('Music.create', { drop: 'answer' })
  await again.click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(songs).toHaveCount(2)
  const orders = await account.requests('Music.create')
  // The first order came from the form and the second from the history; both must carry the male
  // voice.
  expect(orders).toMatchObject([{ body: { gender: 'male' } }, { body: { gender: 'male', custom_mode: 1 } }])

  await again.click()
  await page.getByRole('button', { name: '确认' }).click()
  // A further order for the same song is not sent straight away: the page warns of a possible
  // double charge, and cancelling leaves the balance alone.
  await expect(page.getByText('可能重复扣费')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  expect(await account.points()).toBe(50)
})

test('a song that failed tells why, and what to do next', async ({ page, account }) => {
  await account.signIn({ points: 60 })
  await account.speed(60)
  // Installed before the form is opened, so that runAhead can later carry the history page forward
  // to the failure.
  await page.clock.install()
  await page.goto('/h5/#/pages/music/index')
  await expect(page.getByRole('radio', { name: '女声' })).toBeVisible()
  await page.getByRole('radio', { name: '纯音乐' }).check()
  await page.getByRole('textbox', { name: '歌曲描述' }).fill('一首会生成失败的安静钢琴曲')
  await page.getByRole('button', { name: /立即生成/ }).click()
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  await page.goto('/h5/#/pages/music/history')
  const song = page.getByRole('listitem')
  // There is just one order in this account, so the list item needs no further choice.
  await runAhead(page, expect(song.getByText('生成失败，积分已退回，请重试')).toBeVisible())
})
