/*
 * Shows announcements whose content is HTML from the server and checks what is left of it on the
 * page. Links to pages of the app and embedded pictures have to work, while scripts and links to
 * other sites must be gone. An announcement already shown must not return after a reload.
 */
import { expect, test } from './fixtures'

test('an announcement runs no script, leads nowhere but to our pages and comes only once', async ({
  page,
  account,
}) => {
  // Three ways to run a script: a tag, a picture that fails to load and a click. Each would leave
  // the same mark on window.
  const content = `
    <script>window.intruder = 1</script><img src="none.png" onerror="window.intruder = 1">
    <a href="/pages/image/banana" onclick="window.intruder = 1">去试一试</a>`
  // The default area covers the whole picture, so a tap anywhere on it would lead to the other
  // site. The picture itself has to stay.
  const drawn = `<img alt="二维码" src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" usemap="#all">
    <map name="all"><area shape="default" href="https://elsewhere.example"></map>
    <video poster="/uploads/sample/clip-sea.webp"></video>`
  const list = [
    { id: 1, type: 3, title: '水墨模板开放', content, popup_once: 1 },
    { id: 2, type: 7, title: '作品保存 7 天', content: `请及时下载${drawn}`, popup_once: 1 },
  ]
  await account.signIn()
  await account.order('Tenant.GetPopupNotice', { answer: { list } })
  const notice = page.getByRole('dialog')
  await page.goto('/h5/#/pages/demo/bars')
  await page.getByRole('button', { name: '商户公告' }).click()
  await expect(notice).toContainText('限时活动')
  await notice.getByText('去试一试').click()
  await expect(page).toHaveURL(/banana$/)
  // Read after the link was clicked, so that the handler on it has had its chance as well.
  expect(await page.evaluate(() => 'intruder' in window)).toBe(false)

  await page.goBack()
  await notice.getByRole('button', { name: '作品保存 7 天' }).click()
  await expect(notice).toContainText('通知公告')
  await expect(notice.getByAltText('二维码')).toHaveAttribute('src', /^data:/)
  await expect(notice.locator('area')).toHaveCount(0)
  // The phone app's pages come from elsewhere.
  await expect(notice.locator('video')).toHaveAttribute('poster', /^http.+clip-sea/)
  await notice.getByRole('button', { name: '我知道了' }).click()
  await expect(notice).toBeHidden()

  const newer = { id: 3, type: 1, title: '新年快乐', content: '' }
  // Both earlier entries are sent again and carry popup_once, so only the new one may appear. The
  // reload makes sure that this is remembered beyond the life of the page.
  await account.order('Tenant.GetPopupNotice', { answer: { list: [...list, newer] } })
  await page.reload()
  await page.getByRole('button', { name: '商户公告' }).click()
  await expect(notice).toContainText('新年快乐')
  await expect(notice.getByRole('button', { name: '作品保存 7 天' })).toBeHidden()
})
