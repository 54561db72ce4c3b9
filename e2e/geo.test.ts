/*
 * Drives the GEO form to its results while a submission is held up, left behind or answered
 * unreadably. Each test starts with 20 points and expects 17 after its diagnosis, so the cost of 3
 * must be taken exactly once. Delays and spoiled answers are arranged before the button is
 * pressed, since they have to be in place when the request goes out.
 */
import { expect, test } from './fixtures'
import { holdBack, onTop, openAbove, tap } from './steps'

const field = { brand: '品牌/产品名称', keywords: '核心关键词', note: '补充说明（选填）' }

test('a diagnosis becomes an article, though its user went on meanwhile, and no script in it runs', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await account.speed(10)
  await page.goto('/h5/#/pages/geo/index')
  const box = (name: string) => onTop(page).getByRole('textbox', { name })
  const mode = (name: string) => onTop(page).getByText(name, { exact: true })
  await box(field.brand).fill('某某咖啡')
  await box(field.keywords).fill('咖啡店')

  const letGo = await holdBack(page, /GEO\.SubmitTask/)
  // The second click of the double click must not order again: 20 - 3 = 17 is checked below, where
  // two orders would leave 14.
  await onTop(page)
    .getByRole('button', { name: /^开始诊断.*消耗 3 积分/ })
    .dblclick()
  await tap(page, '✕ 取消')
  await expect(page.getByText('已转到后台')).toBeVisible()
  await mode('内容生成').click()
  // Overwrites the form while the diagnosis is pending. The optimising step must later bring back
  // the brand that was diagnosed, not this one.
  await box(field.brand).fill('另一家')
  await box(field.note).fill('靠窗的位子')
  await tap(page, /^处理中/)
  letGo()
  await expect(page.getByText('GEO 结果已生成，点击“品牌诊断”查看')).toBeVisible()
  await expect(box(field.note)).toHaveValue('靠窗的位子')
  expect(await account.points()).toBe(17)

  await mode('品牌诊断').click()
  const report = onTop(page).getByRole('region', { name: '诊断报告' })
  await expect(report).toContainText('关键词咖啡店')
  await expect(report).toBeInViewport()
  await tap(page, '一键优化')
  await expect(box(field.brand)).toHaveValue('某某咖啡')
  await expect(box(field.note)).toHaveValue(/^【诊断背景】品牌"某某咖啡"GEO评分\d+分/)
  await tap(page, /恢复原文/)
  await expect(box(field.note)).toHaveValue('靠窗的位子')

  // The entity has to be decoded to a plain & in the article, while either piece of markup would
  // set the title to 1 or 2 if it ran.
  await box(field.note).fill(
    '靠窗 &amp; 安静<img src="x" onerror="document.title = 1"><script>document.title = 2</script>',
  )
  await tap(page, /^开始生成/)
  const article = onTop(page).getByRole('region', { name: '生成结果' })
  await expect(article).toBeInViewport()
  await expect(article.getByText('靠窗 & 安静', { exact: true })).toBeVisible()
  // This would pass at once on a page without a result, so it comes after the article is seen.
  await expect(page).not.toHaveTitle(/^[12]$/)

  // Both were paid for, so both stay.
  await mode('品牌诊断').click()
  await expect(report).toContainText('关键词咖啡店')
  await mode('内容生成').click()
  await expect(article).toBeVisible()
  // After the reload the article has to show without its mode being chosen again.
  await page.reload()
  await expect(article.getByText('靠窗 & 安静', { exact: true })).toBeVisible()
  await mode('品牌诊断').click()
  await expect(report).toContainText('关键词咖啡店')
})

test('an article whose page was left is on the page of the next visit, and is not ordered twice meanwhile', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await account.speed(10)
  await page.goto('/h5/#/pages/toolbox/index')
  await openAbove(page, '/h5/#/pages/geo/index')
  await onTop(page).getByRole('textbox', { name: field.brand }).fill('某某咖啡')
  await onTop(page).getByRole('textbox', { name: field.keywords }).fill('咖啡店')
  const letGo = await holdBack(page, /GEO\.SubmitTask/)
  await tap(page, /^开始诊断/)
  await tap(page, '✕ 取消')
  await tap(page, '返回')
  // Only the hash changes, so the document is not loaded anew and the held request stays pending.
  // The fields are not filled again either: the form has to return with the same content for the
  // duplicate to be noticed.
  await page.goto('/h5/#/pages/geo/index')
  await tap(page, /^开始诊断/)
  await expect(page.getByText('相同的内容正在处理中')).toBeVisible()
  letGo()
  await expect(onTop(page).getByRole('region', { name: '诊断报告' })).toContainText('关键词咖啡店')
  expect(await account.points()).toBe(17)
})

test('an order whose answer was lost is found in the history and not paid again by accident', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await account.speed(10)
  await page.goto('/h5/#/pages/geo/index')
  await onTop(page).getByRole('textbox', { name: field.brand }).fill('某某咖啡')
  await onTop(page).getByRole('textbox', { name: field.keywords }).fill('咖啡店')
  // The order itself goes through and costs 3 points, but the page gets HTML it cannot use as an
  // answer. Pressing again must therefore ask first, and declining keeps the balance at 17.
  await account.order('GEO.SubmitTask', { html: 'answer' })
  await tap(page, /^开始诊断/)
  await tap(page, '关闭')
  await tap(page, /^开始诊断/)
  await expect(page.getByText('相同的内容仍要再次提交吗？')).toBeVisible()
  await tap(page, '取消')

  await tap(page, /历史记录/)
  await tap(page, /某某咖啡/)
  const detail = page.getByRole('dialog', { name: '某某咖啡' })
  await expect(detail.getByText('问答 & 测评类内容')).toBeVisible()
  await detail.getByRole('button', { name: '复制' }).click()
  await expect(page.getByText('已复制')).toBeVisible()
  await detail.getByRole('button', { name: '删除' }).click()
  // The detail and the confirmation both have a button of this name, so each is looked up within
  // its own dialog.
  await page.getByRole('dialog', { name: '确认删除' }).getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('暂无历史记录')).toBeVisible()
  expect(await account.points()).toBe(17)
})
