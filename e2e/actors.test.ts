/*
 * Takes the roles page through making actors from a clip, from a picture and from a finished
 * episode handed over in the address. The tests act through the visible form, then read from the
 * service's request log what was really ordered. They also follow the price, a failed upload and a
 * balance that is too small.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { joinClips } from '../stand-in/studio/joinClips'
import type { TestAccount } from './account'
import { expect, test } from './fixtures'
import { chooseFiles, onTop, picture, tap } from './steps'

const roles = '/h5/#/pages/works/role'
const cat = readFileSync('stand-in/media/clip-cat.mp4')
const sheet = (page: Page) => page.getByRole('dialog', { name: '新增角色' })

async function chooseMedia(
  page: Page,
  button: RegExp,
  from: string,
  file: Parameters<typeof chooseFiles>[1],
) {
  // The first button is sought inside the dialog, the source on the whole page. The source has to
  // be offered before `chooseFiles` can use it.
  await sheet(page).getByRole('button', { name: button }).click()
  await chooseFiles(page.getByRole('button', { name: from }), file)
}

/** What was ordered: the method for templates also takes the actors. */
async function orders(account: TestAccount) {
  const requests = await account.requests('PromptTemplate.GetPublicList')
  return requests.filter(({ http }) => http === 'POST').map(({ body }) => body as Record<string, unknown>)
}

test('an actor is made from three seconds of a clip, and the next one from its own picture', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 12 })
  await page.goto(roles)
  await tap(page, '新增角色')
  const clip = { name: '小橘.mp4', mimeType: 'video/mp4', buffer: await joinClips([cat, cat, cat]) }
  await chooseMedia(page, /上传图片/, '从相册选视频', clip)
  await page.getByLabel('开始时间').fill('2')
  // Asks for six seconds, from 2 to 8. The cut is held to three, so the button below shows 2 to 5,
  // and the order carries the same.
  await page.getByLabel('结束时间').fill('8')
  await tap(page, '确认裁剪')
  await expect(page.getByRole('button', { name: '第 2 至 5 秒' })).toBeVisible()
  await page.getByLabel('角色名称').last().fill('小橘')
  await tap(page, '生成角色(5算力)')
  await expect(page.getByRole('button', { name: '删除小橘' })).toBeVisible()

  await tap(page, '新增角色')
  await expect(page.getByLabel('角色名称').last()).toHaveValue('')
  // Right after an order, a tap could be the second half of a double one.
  await expect(async () => {
    await tap(page, '生成角色(5算力)')
    await expect(page.getByText('请完整填写数据')).toBeVisible({ timeout: 500 })
  }).toPass()
  await chooseMedia(page, /上传图片/, '从相册选图片', picture('船长'))
  await page.getByLabel('角色名称').last().fill('船长')
  // What could not be stored is not ordered.
  await account.order('Asset.Upload', { html: true })
  await tap(page, '生成角色(5算力)')
  await expect(page.getByText('图片上传失败')).toBeVisible()
  expect(await orders(account)).toHaveLength(1)
  await tap(page, '生成角色(5算力)')
  await expect(page.getByRole('button', { name: '删除船长' })).toBeVisible()

  expect(await orders(account)).toMatchObject([
    {
      name: '小橘',
      type: 10,
      start: 2,
      end: 5,
      url: expect.stringMatching(/mp4$/),
      cover: expect.stringContaining('t_2000'),
    },
    {
      name: '船长',
      type: 20,
      start: '',
      end: '',
      url: expect.stringMatching(/png$/),
      cover: expect.stringMatching(/png$/),
    },
  ])
  // 12 - 5 - 5 = 2: the failed upload cost nothing. The 2 points left are too few for the third
  // actor at 5.
  expect(await account.points()).toBe(2)

  await tap(page, '新增角色')
  await chooseMedia(page, /上传图片/, '从相册选图片', picture('水手'))
  await page.getByLabel('角色名称').last().fill('水手')
  await tap(page, '生成角色(5算力)')
  await expect(page.getByText('您的积分不足以完成本次生成')).toBeVisible()
  await tap(page, '取消')
  // The picture goes along.
  await tap(page, '转素描')
  await expect(onTop(page).getByRole('button', { name: /^移除/ })).toHaveCount(1)
})

test('a finished episode becomes an actor, until other media take its place', async ({ page, account }) => {
  await account.signIn()
  const episode = { url: '/uploads/sample/clip-sea.mp4', cover: '/sea.webp', duration: 25, task_id: 'task_1' }
  await page.goto(`${roles}?data=${encodeURIComponent(JSON.stringify(episode))}`)
  await expect(sheet(page)).toBeVisible()
  await tap(page, '确认裁剪')
  await page.getByLabel('角色名称').last().fill('大海')
  await tap(page, '生成角色(5算力)')
  await expect(page.getByRole('button', { name: '删除大海' })).toBeVisible()

  // The two addresses differ only behind the `#`, so `goto` alone would load no new document. The
  // reload starts the app afresh.
  await page.reload()
  await page.goto(`${roles}?data=${encodeURIComponent(JSON.stringify({ ...episode, duration: '15' }))}`)
  await page.getByLabel('角色名称').last().fill('小船')
  await chooseMedia(page, /重新选择/, '从相册选图片', picture('小船'))
  // Raised while the page still shows 5 on its button, so the tap leads to a question that names
  // the new price before anything is ordered.
  await account.tenant({ role_point: 8 })
  await tap(page, '生成角色(5算力)')
  await expect(page.getByText('本次需要消耗 8 积分')).toBeVisible()
  await tap(page, '确定提交')
  await expect(page.getByRole('button', { name: '删除小船' })).toBeVisible()

  const [first, second] = await orders(account)
  const { url, cover, task_id } = episode
  // The cut was confirmed untouched, so the first three seconds of the 25 are ordered.
  expect(first).toMatchObject({ url, cover, task_id, type: 10, start: 0, end: 3 })
  expect(second).toMatchObject({ type: 20, url: expect.stringContaining('png') })
  // The picture has replaced the episode's clip, so the order must no longer refer to the
  // episode's task.
  expect(second).not.toHaveProperty('task_id')
})
