/*
 * Repeats the disturbed delete on its own, then sends four seeded runs of random taps through the
 * app. The random runs swallow failed clicks and go on, so their outcome is read from the closing
 * shot, the request counts, the points and the trail of actions.
 */
import { play, go, type, open, list, sleep, bar, tap, onTop } from './.attack'
const toast = (page: any) => page.locator('.van-toast').allInnerTexts()
play('delfail', async ({ page, account, log, shot }) => {
  await account.signIn({ points: 20 }); await open(page); await type(page, '步骤'); await sleep(2500); await account.order('AIAssistant.deleteConversation', { html: 'answer' }); await tap(page,'对话历史'); await sleep(500); await page.getByRole('button',{name:/^更多：/}).first().click(); await sleep(400); await page.getByRole('button',{name:'删除这段对话'}).click(); await sleep(400); await page.getByRole('button',{name:'删除',exact:true}).click(); await sleep(1200); log(await toast(page)); await shot('0')
})
// Rapid random taps: nothing may break, no charge without a question.
for (let seed = 1; seed <= 4; seed++) play('monkey' + seed, async ({ page, account, log, shot }) => {
  await account.signIn({ points: 100 }); await account.speed(3); await page.goto('/h5/#/pages/toolbox/index'); await open(page); await sleep(800)
  // The same seed gives the same row of numbers, though page timing may still vary. Seed 1 starts
  // at 7919; the first step gives 382258049, and `rnd(12)` returns 5, which means a tap. Products
  // stay far below 2^53, so no digits are lost.
  let x = seed * 7919; const rnd = (n: number) => (x = (x * 48271) % 2147483647) % n
  const trail: string[] = []
  for (let i = 0; i < 120; i++) {
    const all = page.locator('.shell-page:not([inert]) :is(button,textarea):not([inert] *), .van-popup :is(button,textarea)')
    const n = await all.count(); const r = rnd(12)
    // Of twelve values, 0 goes back, 1 reloads and 2 asks. A 2 without an input bar falls through
    // to a random tap.
    if (r === 0) { await page.goBack().catch(() => 0); trail.push('back') } else if (r === 1) { await page.reload(); trail.push('reload') } else if (r === 2 && (await bar(page).count())) { await bar(page).fill('步骤' + i).catch(() => 0); await page.keyboard.press('Enter'); trail.push('ask') }
    else if (n) { const b = all.nth(rnd(n)); const name = await b.evaluate((e: any) => e.ariaLabel || e.textContent.slice(0, 8)).catch(() => '?'); if (/返回|相册|保存/.test(name)) continue; await b.click({ timeout: 300 }).catch(() => 0); trail.push(name) }
    await sleep(rnd(250)); if (!page.url().includes('assistant')) { await open(page); await sleep(300) }
  }
  await sleep(1500); await shot('end'); const streams = await account.requests('AIAssistant.ChatStream'); log('streams', streams.length, 'speech', (await account.requests('AIAssistant.SpeakStream')).length, 'points', await account.points()); log(trail.slice(-30).join(' > '))
})
await go(3)
