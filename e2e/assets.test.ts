/*
 * Drives the material library through a real browser: uploading, moving, deleting, previewing and
 * renaming, and what the screen says when the server refuses, falls silent or ends the session.
 * The tests seed an account with made-up files before the page is opened, then act and read the
 * result off the screen. Where a request is to go wrong, `account.order` is called before the tap
 * or page load that sends it. An order serves a limited number of requests, so a later try of the
 * same action goes through unless a new order is given.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, picture } from './steps'

/**
 * Numbers start at 1, and each fourth file is a video: index 3 gives number 4, index 7 gives
 * number 8, so `files(8)` holds six pictures and two videos. The number after the question mark
 * makes each `file_url` different although only two paths lie behind them.
 */
const files = (count: number) =>
  Array.from({ length: count }, (_, index) => {
    const isClip = index % 4 === 3
    return {
      id: index + 1,
      file_url: `/uploads/sample/${isClip ? 'clip-cat.mp4' : 'cat-1.webp'}?${index + 1}`,
      thumb_url: '/uploads/sample/cat-1.webp',
      file_type: isClip ? 'video' : 'image',
      file_name: `100%素材${index + 1}`,
      file_size_text: '1.2 MB',
      folder: '',
    }
  })
/**
 * Without `exact`, number 1 would also match 10 or 151, and a locator that finds several buttons
 * makes a click fail.
 */
const file = (page: Page, number: number) =>
  page.getByRole('button', { name: `100%素材${number}`, exact: true })
const library = '/h5/#/pages/asset/index'

test('photos go into the open folder, but for one that is refused, and are moved and deleted', async ({
  page,
  account,
}) => {
  await account.signIn({ assets: files(3) })
  await page.goto(library)
  await page.getByRole('button', { name: '新建' }).click()
  await page.getByRole('textbox', { name: '分组名称' }).fill('产品图')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '产品图' }).click()
  await expect(page.getByText('暂无素材')).toBeVisible()

  // The middle name is the one that gets refused. It stands between two good ones to show that the
  // upload goes on after it, so the folder must count 2 and not 1.
  await chooseFiles(
    page.getByRole('button', { name: '上传' }),
    ['正面', 'blocked', '背面'].map((name) => picture(name)),
  )
  await expect(page.getByText(/1 张未通过审核，已跳过：/)).toBeVisible()
  await expect(page.getByRole('button', { name: /(正面|背面)\.png/ })).toHaveCount(2)
  await expect(page.getByRole('button', { name: '产品图 2' })).toBeVisible()

  await page.getByRole('button', { name: '选择' }).click()
  await page.getByRole('button', { name: '正面.png' }).click()
  await page.getByRole('button', { name: '移动' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '不分组' }).click()
  await expect(page.getByText('已移到不分组')).toBeVisible()
  // The folder is still open, so a photo that was moved out of it has to leave the view, and the
  // folder's count falls from 2 to 1.
  await expect(page.getByRole('button', { name: '正面.png' })).toBeHidden()
  await expect(page.getByRole('button', { name: '产品图 1' })).toBeVisible()

  await page.getByRole('button', { name: '背面.png' }).click()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('暂无素材')).toBeVisible()
  // Three files from the start and two uploads make five, less the one deleted: 4. The moved photo
  // must be among them.
  await page.getByRole('button', { name: /^全部 4/ }).click()
  await expect(page.getByRole('button', { name: '正面.png' })).toBeVisible()
})

// The same test runs on both pages. The keys become part of the test titles, so they have to
// differ.
for (const [name, route] of Object.entries({ library, 'history material': '/h5/#/pages/material/index' })) {
  test(`${name}: what was chosen under another type is not deleted with what is in sight`, async ({
    page,
    account,
  }) => {
    await account.signIn({ assets: files(8) })
    await page.goto(route)
    await page.getByRole('button', { name: '选择' }).click()
    await file(page, 1).click()
    // File 1 was ticked among all types and is a picture, so the video filter takes it out of
    // sight without anybody unticking it.
    await page.getByRole('radio', { name: '视频' }).check()
    await expect(file(page, 1)).toBeHidden()
    await file(page, 4).click()
    await account.order('Asset.BatchDelete', { refuse: { code: 500, text: '素材正在使用', inside: true } })
    // Two files were tapped, yet the question must speak of 1, because the hidden one does not
    // count. The second call comes with no new tap on a file, so it also needs the choice to have
    // outlived the refusal.
    const remove = async () => {
      await page.getByRole('button', { name: /^删除/ }).click()
      await expect(page.getByText('选中的 1 项素材')).toBeVisible()
      await page.getByRole('button', { name: '确认' }).click()
    }
    await remove()
    await expect(page.getByText('素材正在使用')).toBeVisible()
    await expect(file(page, 4)).toBeVisible()
    await remove()
    await expect(file(page, 4)).toBeHidden()
    await page.getByRole('radio', { name: '全部' }).check()
    await expect(file(page, 1)).toBeVisible()
    // Eight files less number 4. Had file 1 gone along with it, 6 would be left.
    await expect(page.getByRole('button', { name: /100%素材/ })).toHaveCount(7)
  })
}

test('a file is deleted in the preview, and the library keeps its place', async ({ page, account }) => {
  await account.signIn({ assets: files(2000) })
  await page.goto(library)
  // Only what is near the screen is there, and the next files come as their place does.
  for (let number = 1; number <= 151; number += 15) await file(page, number).scrollIntoViewIfNeeded()
  // The loop above went 1, 16, 31 and so on to 151, in steps short enough that the next file
  // already has an element to scroll to. `count()` does not wait, so this is what stands in the
  // page at that moment, out of 2000 files.
  expect(await page.getByRole('button', { name: /100%素材/ }).count()).toBeLessThan(100)
  await expect(file(page, 151)).toBeInViewport()
  await file(page, 151).click()
  await expect(page.getByText('100%素材151')).toBeVisible()
  // At most three pictures or videos are loaded in the preview, however many files could be swiped
  // through.
  expect(await page.locator('.vk-slides :is(img, video)').count()).toBeLessThan(4)
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page).toHaveURL(/asset\/index/)
  // Number 150 was the neighbour of the deleted file. A list that had jumped back to its top would
  // show the first files instead.
  await expect(file(page, 150)).toBeInViewport()
  await expect(file(page, 151)).toHaveCount(0)
})

test('after a lost answer the library shows what became of a deletion, an upload and a folder', async ({
  page,
  account,
}) => {
  await account.signIn({ assets: files(3) })
  await page.goto(library)
  await file(page, 1).click()
  // The deletion is carried out and only its answer is lost. So the page may claim neither success
  // nor failure, and the list, without file 1, has to tell.
  await account.order('Asset.Delete', { drop: 'answer' })
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('没有收到结果，请在列表中查看是否成功')).toBeVisible()
  await expect(file(page, 2)).toBeVisible()
  await expect(file(page, 1)).toHaveCount(0)

  // An answer can be missing altogether or be a web page in place of data, and both count as no
  // result. Both photos did arrive, which is why two of the same name are expected afterwards. `as
  // const` keeps 'answer' a literal type instead of a plain string.
  for (const answer of [{ drop: 'answer' }, { html: 'answer' }] as const) {
    await account.order('Asset.Upload', answer)
    await chooseFiles(page.getByRole('button', { name: '上传' }), picture('正面'))
    await expect(page.getByText('1 张没有收到结果，请在列表中查看是否成功')).toBeVisible()
  }
  await expect(page.getByRole('button', { name: '正面.png' })).toHaveCount(2)

  await account.order('Asset.CreateFolder', { drop: 'answer' })
  await page.getByRole('button', { name: '新建' }).click()
  await page.getByRole('textbox', { name: '分组名称' }).fill('产品图')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '产品图' }).click()
  await expect(page.getByText('暂无素材')).toBeVisible()

  await account.order('Asset.RenameFolder', { drop: 'answer' })
  await page.getByRole('button', { name: '管理' }).click()
  await page.getByRole('button', { name: '产品图' }).click()
  await page.getByText('重命名').click()
  await page.getByRole('textbox', { name: '分组名称' }).fill('旧图')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('button', { name: '旧图' })).toBeVisible()
  await expect(page.getByRole('button', { name: '正面.png' })).toHaveCount(2)
})

test('a file whose picture or video is gone says so', async ({ page, account }) => {
  // Only the address of the full file breaks: cat-1.webp becomes gone-1.webp and clip-cat.mp4
  // becomes clip-gone.mp4, while `thumb_url` stays good. `slice(2)` then leaves number 3, a
  // picture, and number 4, a video.
  const gone = files(4).map((asset) => ({ ...asset, file_url: asset.file_url.replace('cat', 'gone') }))
  await account.signIn({ assets: gone.slice(2) })
  await page.goto(library)
  await file(page, 3).click()
  await expect(page.getByText('图片已失效，无法显示')).toBeInViewport()
  await page.goBack()
  await file(page, 4).click()
  await expect(page.getByText('视频已失效，无法播放')).toBeInViewport()
})

test('without a network nothing claims that the library is empty', async ({ page, account }) => {
  await account.signIn({ assets: files(3) })
  await account.order('Asset.List', { drop: true })
  await page.goto(library)
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(file(page, 3)).toBeVisible()
  // The first order was used up by the page load, so the refresh needs its own. This time files
  // are already on screen, and they must stay there beside the message.
  await account.order('Asset.List', { drop: true })
  await page.getByRole('button', { name: '刷新' }).click()
  await expect(page.getByText('刷新失败，请重试')).toBeVisible()
  await expect(file(page, 3)).toBeVisible()
})

test('nobody sees the files of who was signed in before', async ({ page, account }) => {
  await account.signIn({ assets: files(3) })
  await page.goto(library)
  // The files have to be on screen first, or finding none of them at the end would prove nothing.
  await file(page, 3).waitFor()
  await account.order('Asset.Folders', { expire: true })
  await page.getByRole('button', { name: '刷新' }).click()
  await expect(page.getByText('登录后查看素材')).toBeVisible()
  await expect(page.getByRole('button', { name: /100%素材/ })).toHaveCount(0)
})
