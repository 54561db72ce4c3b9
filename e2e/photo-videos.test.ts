/*
 * Takes the pages for talking avatars and for dancing photos through recording, uploading, pricing
 * and ordering. The page is used as a user would, while `account` signs in, makes chosen service
 * calls fail or answer differently, and tells which requests came and how many points are left. A
 * special answer has to be ordered before the step that sends the request. Most checks pair what
 * the page says with the points or requests, so a friendly text can't hide a wrong charge.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, chooseFromAlbum, onTop, openAbove, openAnew, runAhead, speakFast } from './steps'

/**
 * Returns once the button for changing the photo is there, so the steps that follow find the photo
 * in place.
 */
async function addPhoto(page: Page) {
  await chooseFromAlbum(page.getByRole('button', { name: '添加图片' }), 'stand-in/media/girl.webp')
  await expect(page.getByRole('button', { name: '更换' })).toBeVisible()
}

test('a recording is kept when the page is hidden and dropped when it is left, and the microphone goes off', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  // Runs before the page's own scripts, so the app finds the wrapped `getUserMedia` from its first
  // call on.
  await page.addInitScript(() => {
    const opened: MediaStreamTrack[] = []
    // Bound, because the browser refuses `getUserMedia` when it is called without its
    // `mediaDevices`.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted)
      opened.push(...stream.getTracks())
      return stream
    }
    // A track is "live" until it is stopped. Keeping all tracks ever opened also catches one that
    // a second recording has left running.
    Object.assign(window, { isHeard: () => opened.some(({ readyState }) => readyState === 'live') })
  })
  const isHeard = () => page.evaluate('isHeard()')
  const record = async () => {
    await page.getByRole('button', { name: '开始录制' }).click()
    // The first digit must not be 0, so at least a second has been recorded before the test goes
    // on.
    await expect(page.getByText(/录制中... [1-9]/)).toBeVisible()
    expect(await isHeard()).toBe(true)
  }

  await speakFast(page)
  await page.goto('/h5/#/pages/toolbox/index')
  // Opened above another page, so that the back button further down has somewhere to lead.
  await openAbove(page, '/h5/#/pages/dh/avatar-digital-human')
  await addPhoto(page)
  await record()
  // Leads to another page and leaves this one hidden beneath it. The microphone must go off, yet
  // the recording is still there on the way back.
  await page.getByRole('button', { name: '100 积分' }).click()
  await expect.poll(isHeard).toBe(false)
  await page.goBack()
  await expect(page.getByText(/已录制 \d+ 秒/)).toBeVisible()

  // Counted after the photo and the first recording, so any further upload could only come from
  // the second recording, which is to be dropped.
  const uploads = (await account.requests('Asset.Upload')).length
  await record()
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByText('正在录音，请先停止录制')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByText('录制中')).toBeHidden()
  await expect.poll(isHeard).toBe(false)
  expect(await account.requests('Asset.Upload')).toHaveLength(uploads)
  expect(await account.points()).toBe(100)
})

test('a recording whose upload fails stays, and can be sent again', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/dh/avatar-digital-human')
  await page.getByRole('button', { name: '开始录制' }).click()
  // Stopped after a little more than one second, which the page then counts and charges as 2.
  await expect(page.getByText(/录制中... 1\.\d秒/)).toBeVisible()
  // Two failures: one for the upload after the stop, one for the first try again. The third upload
  // goes through.
  await account.order('Asset.Upload', { drop: true, times: 2 })
  await page.getByRole('button', { name: '停止录制' }).click()
  const unsent = page.getByText('录音 2 秒，还未上传')
  await expect(unsent).toBeVisible()
  await page.getByRole('button', { name: '重新上传' }).click()
  // The text about the unsent recording was there before the click, so the test waits for the
  // second try to end before it looks again.
  await expect(page.getByRole('dialog', { name: '上传中' })).toBeHidden()
  await expect(unsent).toBeVisible()
  await page.getByRole('button', { name: '重新上传' }).click()
  await expect(page.getByText('已录制 2 秒')).toBeVisible()
  await expect(page.getByText('消耗 2 积分')).toBeVisible()
})

test('a dance whose length nobody has told is measured, charged as it really is and found in the works', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 30 })
  // Installed before the page loads, so that `runAhead` can later hurry the page's timers.
  await page.clock.install()
  await page.goto('/h5/#/pages/dh/animate-anyone')
  await addPhoto(page)
  const choose = async (name: string) => {
    await page.getByRole('button', { name }).click()
    await page.getByRole('button', { name: '使用此模板' }).click()
  }
  const generate = page.getByRole('button', { name: '生成跳舞视频' })
  // This one has no length that the page can find out, so it names no price, and the order stops
  // with a message instead of a guess.
  await choose('街角滑步舞')
  await expect(generate).toContainText('按实际时长计费')
  await generate.click()
  await expect(page.getByText('这个模板的时长读不到，可换一个模板')).toBeVisible()

  await choose('机器人电音舞')
  await expect(generate).toContainText('消耗 15 积分')
  await generate.click()
  // The page reckoned with 15 points, but the real 7 seconds cost 16, so 30 - 16 = 14 are left.
  await expect(page.getByText('已按实际时长 7 秒扣除 16 积分')).toBeVisible()
  expect(await account.points()).toBe(14)
  await page.getByRole('button', { name: '继续生成' }).click()

  // The service asks for more than the page has reckoned with.
  await addPhoto(page)
  await choose('熊猫摇摆舞')
  // The page rounds the 35.5 points up to 36, and with 14 left, 36 - 14 = 22 are missing.
  const refuse = { code: 402, text: '积分不足，约需35.5积分', inside: true }
  await account.order('DigitalHuman.SubmitAnimateAnyone', { refuse })
  await generate.click()
  await expect(page.getByRole('dialog', { name: '积分不足' })).toContainText(/36\s*积分.*还差 22 积分/s)
  await page.getByRole('button', { name: '取消' }).click()

  await account.speed(100)
  await page.getByRole('button', { name: '我的作品' }).click()
  await expect(page.getByText('照片跳舞').first()).toBeVisible()
  await runAhead(page, expect(page.getByRole('progressbar')).toBeHidden())
  // Still 14: the refused order has cost nothing.
  expect(await account.points()).toBe(14)

  await page.locator('.works-card').first().getByRole('button', { name: '更多操作' }).click()
  await page.getByText('制作同款').click()
  const robot = onTop(page).getByRole('button', { name: '机器人电音舞' })
  // Making the same again brings back both the template and the photo of the finished work, so
  // nothing has to be chosen anew.
  await runAhead(page, expect(robot).toHaveAttribute('aria-pressed', 'true'))
  await expect(onTop(page).locator('.uploads img')).toHaveCount(1)
  await expect(onTop(page).getByRole('button', { name: '生成跳舞视频' })).toContainText('消耗 15 积分')
})

test('the next dance to the same video has the price of now', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/dh/animate-anyone')
  await chooseFiles(page.getByRole('button', { name: '上传视频' }), 'stand-in/media/clip-cat.mp4')
  const generate = page.getByRole('button', { name: '生成跳舞视频' })
  await addPhoto(page)
  await generate.click()
  await page.getByRole('button', { name: '继续生成' }).click()
  // Worked out from the account rather than written down, so it is the price really charged, which
  // the page must now show for the same video.
  const paid = 100 - (await account.points())
  await expect(generate).toContainText(`消耗 ${paid} 积分`)

  await addPhoto(page)
  const config = { animateanyone: { duration: { per_second: 5 } } }
  // Ordered after the page has shown the old price. The next click then meets a dearer one, and
  // the page has to ask before it orders.
  await account.order('Tenant.GetPublicPointsConfig', { answer: { config }, times: 9 })
  await generate.click()
  await expect(page.getByRole('dialog', { name: '确认积分' })).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  // The difference is still that of the first dance, so the cancelled one was not charged.
  expect(100 - (await account.points())).toBe(paid)
})

test('the own dance video waits while a template is tried, also for the next visit', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/dh/animate-anyone')
  await addPhoto(page)
  await chooseFiles(page.getByRole('button', { name: '上传视频' }), 'stand-in/media/clip-cat.mp4')
  const own = page.getByRole('button', { name: '我的视频', exact: true })
  const robot = page.getByRole('button', { name: '机器人电音舞' })
  await expect(own).toHaveAttribute('aria-pressed', 'true')
  await robot.click()
  await page.getByRole('button', { name: '使用此模板' }).click()
  await expect(robot).toHaveAttribute('aria-pressed', 'true')
  await expect(own).toHaveAttribute('aria-pressed', 'false')

  // The template was the last choice, so it is the one that the next visit shows. The user's video
  // must have been kept beside it, since one click brings it back without a new upload.
  await openAnew(page, '/h5/#/pages/dh/animate-anyone')
  await expect(robot).toHaveAttribute('aria-pressed', 'true')
  await own.click()
  await expect(own).toHaveAttribute('aria-pressed', 'true')
  await expect(robot).toHaveAttribute('aria-pressed', 'false')
  await page.getByRole('button', { name: '生成跳舞视频' }).click()
  await expect(page.getByText('已按实际时长')).toBeVisible()
  const [order] = await account.requests('DigitalHuman.SubmitAnimateAnyone')
  expect(order?.body).toMatchObject({ video_url: expect.stringContaining('.mp4') })
  // Both the video and a template were chosen at some time, but the order may name just the one
  // chosen last.
  expect(order?.body).not.toHaveProperty('template_id')
  // One upload for the photo and one for the video: neither the switch nor the new visit has sent
  // them again.
  expect(await account.requests('Asset.Upload')).toHaveLength(2)
})

test('a dance that the page cannot show is not ordered', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/dh/animate-anyone')
  await addPhoto(page)
  await page.getByRole('button', { name: '机器人电音舞' }).click()
  await page.getByRole('button', { name: '使用此模板' }).click()
  // Sent in place of the list when the page loads again. The template chosen before is remembered,
  // but the page can't show it.
  await account.order('AnimateAnyoneTemplate.getPublicList', { html: true })
  await page.reload()
  await expect(page.getByText('加载失败')).toBeVisible()
  const generate = page.getByRole('button', { name: '生成跳舞视频' })
  await generate.click()
  await expect(page.getByText('舞蹈模板加载失败，请先重新加载')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  // The failed load must not have wiped the choice, so after the retry the same template is
  // pressed and can be ordered.
  await expect(page.getByRole('button', { name: '机器人电音舞' })).toHaveAttribute('aria-pressed', 'true')
  expect(await account.points()).toBe(100)
  await generate.click()
  await expect(page.getByText('已按实际时长')).toBeVisible()
})

test('a chosen dance is not ordered once the service offers none', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/dh/animate-anyone')
  await addPhoto(page)
  await page.getByRole('button', { name: '机器人电音舞' }).click()
  await page.getByRole('button', { name: '使用此模板' }).click()
  // Unlike a failed load, an empty list is a proper answer: the remembered template is gone, and
  // the page asks for another choice instead of a retry.
  await account.order('AnimateAnyoneTemplate.getPublicList', { answer: { list: [] }, times: 9 })
  await openAnew(page, '/h5/#/pages/dh/animate-anyone')
  await expect(page.getByText('暂无舞蹈模板')).toBeVisible()
  await page.getByRole('button', { name: '生成跳舞视频' }).click()
  await expect(page.getByText('请选择模板或上传舞蹈视频')).toBeVisible()
  // Looks at the requests themselves, as a refusal by the service would leave the points unchanged
  // too.
  expect(await account.requests('DigitalHuman.SubmitAnimateAnyone')).toHaveLength(0)
})
