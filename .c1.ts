/*
 * Drives the assistant page through awkward moments: a conversation deleted soon after a question,
 * a delete or an upload that is disturbed, a page that goes hidden, answers that are cut or
 * refused. A scenario signs in with 20 points, acts like a user with fixed sleeps in between, and
 * reports through `log` and `shot` instead of assertions. `account.order` has to come before the
 * action that it should disturb, since it affects the next requests for a method. The scenarios
 * are handed to `play` before `go` is awaited at the end.
 */
import { play, go, type, open, list, sleep, bar, tap, onTop, holdBack, chooseFiles, picture, site } from './.attack'
import { signInByPhone } from './e2e/steps'
import { drawPhoto } from './e2e/photos'
const count = async (a: any, m: string) => (await a.requests(m)).length
const toast = (page: any) => page.locator('.van-toast').allInnerTexts()
/**
 * Deletes the first conversation in the history. The last name needs `exact`, because role names
 * match by substring and '删除' is also part of '删除这段对话'.
 */
async function del(page: any) { await tap(page,'对话历史'); await sleep(500); await page.getByRole('button',{name:/^更多：/}).first().click(); await sleep(400); await page.getByRole('button',{name:'删除这段对话'}).click(); await sleep(400); await page.getByRole('button',{name:'删除',exact:true}).click() }
play('delrun', async ({ page, account, log, shot }) => {
  await account.signIn({ points: 20 }); await open(page); await type(page, '写一篇长文'); await sleep(1500); await del(page); await sleep(1200); log(await toast(page)); await shot('0'); await sleep(6000); await page.reload(); await sleep(1500); await shot('1'); log('saves', await count(account,'AIAssistant.saveConversation'))
})
play('delfail', async ({ page, account, log, shot }) => {
  // The order comes after the question has had its 2.5 s and right before `del`, so it meets the
  // delete request. The close button may be absent, which the `catch` tolerates.
  await account.signIn({ points: 20 }); await open(page); await type(page, '步骤'); await sleep(2500); await account.order('AIAssistant.deleteConversation', { html: 'answer' }); await del(page); await sleep(900); log(await toast(page)); await shot('0'); await page.getByRole('button',{name:'关闭'}).click().catch(()=>0); await sleep(300); await shot('1'); await type(page,'表格').catch(()=>0); await sleep(2500); await page.reload(); await sleep(1500); await shot('2')
})
play('uploadfail', async ({ page, account, log, shot }) => {
  await account.signIn({ points: 20 , phone: '13900007771' }); await open(page); await type(page, '这张图里有什么', false); const buffer = await drawPhoto(page, 600, 900)
  // Listening for the file chooser starts before the taps and is awaited after them; begun later,
  // it could miss the event.
  const add = async (name: string) => { const ch = page.waitForEvent('filechooser'); await tap(page,'添加图片'); await page.getByRole('button',{name:/相册/}).click(); await (await ch).setFiles([{ name, mimeType: 'image/jpeg', buffer }]); await sleep(1200) }
  await add('blocked.jpg'); log(await toast(page)); await add('ok.jpg'); await shot('0'); log(await toast(page)); const ups = [...new Set((await account.requests()).map((r: any) => r.method))].filter((m: any) => /upload|asset/i.test(m)); log(ups)
  // A `Set` keeps the order of insertion, so this takes the upload method that was first seen
  // last. With none found, no order is placed and 'two.jpg' goes up undisturbed.
  for (const m of ups.slice(-1)) await account.order(m as string, { expire: true }); await add('two.jpg'); log(await toast(page), page.url()); if (page.url().includes('login')) { await signInByPhone(page, account, '13900007771'); await sleep(2500) } log(page.url()); await shot('1')
})
play('hidden', async ({ page, account, log, shot, context }) => {
  // `configurable: true` lets the second script define both properties again; without it that
  // would throw. The two lengths, taken about 2 s and 8 s after hiding, tell whether the text grew
  // meanwhile.
  await account.signIn({ points: 20 }); await open(page); await type(page, '写一篇长文'); await sleep(1000); const b = await context.newPage(); await b.goto('about:blank'); await b.bringToFront(); await page.evaluate(`Object.defineProperty(document,'visibilityState',{value:'hidden',configurable:true});Object.defineProperty(document,'hidden',{value:true,configurable:true});document.dispatchEvent(new Event('visibilitychange'))`); await sleep(2000); log('len', (await list(page).innerText()).length); await sleep(6000); log('len', (await list(page).innerText()).length); await page.evaluate(`Object.defineProperty(document,'visibilityState',{value:'visible',configurable:true});Object.defineProperty(document,'hidden',{value:false,configurable:true});document.dispatchEvent(new Event('visibilitychange'))`); await page.bringToFront(); await sleep(500); await shot('0'); log('speech', await count(account,'AIAssistant.SpeakStream'))
}, { motion: 'no-preference' })
play('half', async ({ page, account, log, shot }) => {
  await account.signIn({ points: 20 }); await open(page); await account.order('AIAssistant.ChatStream', { half: true }); await type(page, '步骤'); await sleep(2500); await shot('0'); await account.order('AIAssistant.ChatStream', { split: true }); await type(page, '步骤二'); await sleep(2500); await account.order('AIAssistant.ChatStream', { refuse: { code: 500, text: '模型繁忙，请稍后再试' } }); await type(page, '三'); await sleep(1500); await shot('1'); await account.order('AIAssistant.ChatStream', { refuse: { code: 403, text: '账号已被限制' } }); await type(page, '四'); await sleep(1500); await shot('2'); log(page.url(), await account.points())
})
await go(3)
