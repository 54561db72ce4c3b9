/*
 * Clones a voice from a recorded microphone and follows it until it speaks a script. The
 * microphone is the fake device from the launch arguments in playwright.config.ts, and account
 * both sets up the user and tells which requests reached the server. The first test needs its
 * order: the recording has to be stored before the reload, and the clone chosen before the script
 * is spoken. The other two cover the release of the microphone and the fallback to WAV.
 */
import { expect, test } from './fixtures'
import { runAhead, speakFast } from './steps'

test('a voice cloned from a recording is chosen once it is listed, and speaks the script', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  await page.clock.install()
  await page.goto('/h5/#/pages/dh/digital-human-clone?tab=my')
  async function openRecorder() {
    await page.getByRole('button', { name: '复刻声音' }).click()
    await page.getByRole('button', { name: '在线录音' }).click()
  }
  const record = page.getByRole('button', { name: '点击开始录制' })
  await openRecorder()
  await record.click()
  // Matches 00:01 to 00:09, so the stop that follows comes after some sound but before the 10
  // seconds that a recording needs.
  await expect(page.getByText(/00:0[1-9]/)).toBeVisible()
  await page.getByRole('button', { name: '点击停止' }).click()
  await expect(page.getByText(/录制仅 \d 秒，至少需要 10 秒/)).toBeVisible()

  await speakFast(page)
  await page.reload()
  await openRecorder()
  await record.click()
  await expect(page.getByText(/00:[1-5]/)).toBeVisible()
  await page.getByRole('button', { name: '点击停止' }).click()
  await expect(page.getByRole('button', { name: '重新录制' })).toBeVisible()
  // Nobody reads it aloud twice, once it is kept.
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.includes('VOICE_RECORDING')))
  // The reload clears what the page held in memory, so the button for recording again can only
  // come from storage.
  await page.reload()
  await openRecorder()
  await expect(page.getByRole('button', { name: '重新录制' })).toBeVisible()
  await page.getByPlaceholder('例如：甜美女生A').fill('我的播报腔')
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: '开始克隆' }).click()

  await account.speed(20)
  // The expectation begins to poll as this argument is made. Awaited on its own line, it would
  // hold the test before runAhead is called.
  await runAhead(page, expect(page.getByText('已选：我的播报腔')).toBeVisible())
  const [clone] = await account.requests('DigitalHuman.cloneCosyVoice')
  const { audio_url } = clone!.body as { audio_url: string }
  expect(audio_url).toMatch(/\.mp3$/)
  // The mask below clears the two lowest bits of each byte: 0xff, 0xfb, 0x90 become 0xfc, 0xf8,
  // 0x90, and a second byte of 0xfa passes, too.
  const bytes = await (await page.request.get(audio_url)).body()
  // A frame of an MP3 with 128 kbit/s and 44,100 samples a second begins like this.
  expect([...bytes.subarray(0, 3)].map((byte) => byte & 0xfc)).toEqual([0xfc, 0xf8, 0x90])

  await page.getByLabel('口播文案').fill('大家好，这是我自己的声音')
  await page.getByRole('button', { name: '试听', exact: true }).click()
  await expect(page.getByText('/ 03')).toBeVisible()
  const [speech] = await account.requests('DigitalHuman.synthesizeCosyVoice')
  expect(speech!.body).toMatchObject({ text: '大家好，这是我自己的声音', voice_id: /^own_/ })
})

test('a closed sheet gives the microphone back, and keeps nothing of the recording', async ({
  page,
  account,
}) => {
  await account.signIn()
  // Has to be added before the page loads, so that the page's code finds the wrapped function.
  // Without bind, the browser's own would be called without its object and throw.
  await page.addInitScript(() => {
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted)
      Object.assign(window, { microphone: stream.getAudioTracks()[0] })
      return stream
    }
  })
  const microphone = () =>
    page.evaluate(() => (window as unknown as { microphone?: MediaStreamTrack }).microphone?.readyState)
  await page.goto('/h5/#/pages/dh/digital-human-clone?tab=my')
  await page.getByRole('button', { name: '复刻声音' }).click()
  await page.getByRole('button', { name: '在线录音' }).click()
  await page.getByRole('button', { name: '点击开始录制' }).click()
  await expect.poll(microphone).toBe('live')
  await page.getByRole('button', { name: '取消' }).click()
  await expect.poll(microphone).toBe('ended')

  await page.getByRole('button', { name: '复刻声音' }).click()
  await page.getByRole('button', { name: '在线录音' }).click()
  await expect(page.getByRole('button', { name: '点击开始录制' })).toBeVisible()
})

test('a recording comes as a WAV where the MP3 encoder does not arrive', async ({ page }) => {
  await page.route('**/assets/mp3-*.js', (route) => route.abort())
  await page.goto('/h5/#/pages/demo/voices')
  await page.getByRole('button', { name: '录 MP3' }).click()
  await expect(page.getByText('录制中 00:01')).toBeVisible()
  await page.getByRole('button', { name: '停止' }).click()
  await expect(page.getByText(/录音_\d+\.wav/)).toBeVisible()
})
