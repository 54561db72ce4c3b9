/*
 * Opens the screens of the app one after another and lets axe look for barriers in each. `screens`
 * maps a name to a function that brings the page into the state worth checking, and the loop at
 * the end turns each entry into a test of its own. The account is filled with samples before the
 * function runs, except on the two screens for people who are not signed in. The functions end on
 * a wait or an action that itself waits, because axe judges the page as it stands at that moment.
 */
import AxeBuilder from '@axe-core/playwright'
import type { Page } from '@playwright/test'
import type { TestAccount } from './account'
import { expect, test } from './fixtures'
import { drawPhoto, pickPhotos } from './photos'
import { openToolbox } from './steps'

/**
 * Tags of axe for levels A and AA of WCAG 2.0 and 2.1. Rules without one of these tags, such as
 * those for mere good practice, are not run.
 */
const rules = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa']

/**
 * The keys become test titles, and two of them do more: the loop below looks for 'login' and
 * 'registration' by name. If one of these were renamed there alone, its screen would be opened
 * with a user already signed in.
 */
const screens: Record<string, (page: Page, account: TestAccount) => Promise<unknown>> = {
  async home(page) {
    await page.goto('/h5/')
    await page.getByRole('button', { name: '做同款' }).first().waitFor()
  },
  async 'designed home'(page, account) {
    // The design has to be set before the page is opened, so that the home page meets it on its
    // first load.
    await account.design({ enabled: true })
    await page.goto('/h5/')
    await page.getByRole('button', { name: '做同款' }).first().waitFor()
  },
  async login(page) {
    await page.goto('/h5/#/pages/user/login')
    await page.getByRole('textbox', { name: '手机号' }).waitFor()
  },
  async registration(page) {
    await page.goto('/h5/#/pages/user/register')
    await page.getByRole('tab', { name: '手机号注册' }).click()
    await page.getByRole('textbox', { name: '手机号' }).waitFor()
  },
  async studio(page) {
    await page.goto('/h5/#/pages/image/banana')
    await page.getByText('水墨山水壁纸').waitFor()
  },
  async 'picture tool'(page) {
    await page.goto('/h5/#/pages/minitools/watermark')
    // The photo is drawn on the spot, 40 by 30. The save button comes only with a result, so
    // waiting for it puts the finished picture into the check and not just the empty form.
    await pickPhotos(page, [{ name: 'a.jpg', buffer: await drawPhoto(page, 40, 30) }])
    await page.getByRole('button', { name: '生成水印图' }).click()
    await page.getByRole('button', { name: '保存到相册' }).waitFor()
  },
  async 'video tool'(page) {
    await page.goto('/h5/#/pages/video/removeSubtitle')
    await page.getByText('处理后（无字幕）').waitFor()
  },
  async 'video edit'(page) {
    await page.goto('/h5/#/pages/video/videoEdit')
    await page.getByRole('radio', { name: /添加水印/ }).check()
    await page.getByRole('radio', { name: '从作品选择' }).check()
    // The blank after 选择 asks for a button that goes on to name something, and leaves out one that
    // says 选择 alone. `first()` is needed because `waitFor` fails when several match.
    await page
      .getByRole('button', { name: /^选择 / })
      .first()
      .waitFor()
  },
  async 'video to copy'(page) {
    await page.goto('/h5/#/pages/video/hotcopy')
    await page.getByRole('dialog', { name: '爆款复刻' }).waitFor()
  },
  async 'idea for a film'(page) {
    await page.goto('/h5/#/pages/video/allround')
    await page.getByRole('textbox', { name: '人物' }).waitFor()
  },
  async 'unknown model'(page) {
    await page.goto('/h5/#/pages/upstream/create')
    // Turning the switch on is part of the state to be checked, and `check` waits until the switch
    // is there, so no further wait is needed.
    await page.getByRole('switch', { name: '加上店名' }).check()
  },
  async 'talking video'(page) {
    await page.goto('/h5/#/pages/dh/digital-human-pro')
    await page.getByRole('button', { name: '商务主播', exact: true }).waitFor()
    await page.getByRole('switch', { name: '加字幕' }).check()
  },
  async 'new avatar'(page) {
    await page.goto('/h5/#/pages/dh/digital-human-clone?tab=my')
    await page.getByRole('button', { name: '定制数字人' }).click()
    await page.getByText('错误示例').waitFor()
  },
  async example(page) {
    await page.goto('/h5/#/pages/works/case')
    await page.getByRole('button', { name: /盲盒手办/ }).click()
    await page.getByText('参考图片').waitFor()
  },
  async 'new actor'(page) {
    // The page takes its video from the address, as JSON. The quotes, braces and slashes have to
    // be encoded there to arrive as one value.
    const data = { url: '/uploads/sample/clip-sea.mp4', duration: 25 }
    await page.goto(`/h5/#/pages/works/role?data=${encodeURIComponent(JSON.stringify(data))}`)
    await page.getByLabel('开始时间').waitFor()
  },
  async voices(page) {
    await page.goto('/h5/#/pages/dh/digital-human-clone')
    await page.getByRole('button', { name: '查看全部' }).click()
    await page.getByRole('radio', { name: '周姐' }).check()
  },
  async 'new voice'(page) {
    await page.goto('/h5/#/pages/dh/digital-human-clone?tab=my')
    await page.getByRole('button', { name: '复刻声音' }).click()
    await page.getByRole('button', { name: '在线录音' }).click()
    await page.getByRole('button', { name: '点击开始录制' }).waitFor()
  },
  async readings(page) {
    await page.goto('/h5/#/pages/dh/digital-human-clone')
    // The sentence holds characters with more than one reading, 长 and 重. The last one is read
    // chong in 重庆, which is the choice made below.
    await page.getByLabel('口播文案').fill('长大以后去重庆')
    await page.getByRole('button', { name: '多音字' }).click()
    await page.getByRole('radio', { name: 'chong' }).check()
  },
  async 'talking photo'(page) {
    await page.goto('/h5/#/pages/dh/avatar-digital-human')
    await page.getByRole('button', { name: '开始录制' }).waitFor()
  },
  async 'dancing photo'(page) {
    await page.goto('/h5/#/pages/dh/animate-anyone')
    await page.getByRole('button', { name: '兔兔转圈舞' }).click()
    await page.getByRole('button', { name: '使用此模板' }).click()
  },
  async 'share link'(page) {
    await page.goto('/h5/#/pages/video/removeWatermark')
    await page.getByRole('textbox').fill('https://v.test/图集')
    // The pattern asks for the cost in the label as well, so the click waits until the button
    // shows its price.
    await page.getByRole('button', { name: /立即去除水印.*消耗/ }).click()
    await page.getByText('3张图片').waitFor()
  },
  async 'spoken text'(page) {
    await page.goto('/h5/#/pages/video-text/extractText?url=https%3A%2F%2Fv.test')
    await page.getByRole('button', { name: /提取视频文案.*消耗/ }).click()
    await page.getByText('提取结果').waitFor()
  },
  async 'list of jobs'(page) {
    await page.goto('/h5/#/pages/video/videoList')
    await page.getByText('生成中').first().waitFor()
  },
  async 'new song'(page) {
    await page.goto('/h5/#/pages/music/index')
    await page.getByRole('button', { name: '民谣' }).click()
    await page.getByRole('radio', { name: '男声' }).check()
  },
  async lyrics(page) {
    await page.goto('/h5/#/pages/music/index')
    await page.getByRole('textbox', { name: '歌曲描述' }).fill('夏天的晚风')
    await page.getByRole('button', { name: 'AI生成歌词' }).click()
    // Here the state in between is the one to be checked: the heading stands while the lyrics are
    // still being written.
    await page.getByRole('heading', { name: '歌词生成中' }).waitFor()
  },
  async dubbing(page) {
    await page.goto('/h5/#/pages/audio/tts')
    await page.getByRole('radio', { name: '声音复刻' }).check()
    await page.getByRole('button', { name: '复刻声音' }).waitFor()
  },
  async songs(page) {
    await page.goto('/h5/#/pages/music/history')
    await page.getByRole('button', { name: '播放' }).waitFor()
  },
  async works(page) {
    await page.goto('/h5/#/pages/works/index')
    await page.locator('.works-card').first().waitFor()
  },
  async 'user centre'(page) {
    await page.goto('/h5/#/pages/user/index')
    await page.getByRole('button', { name: '水印设置' }).click()
    await page.getByRole('dialog').getByRole('switch').waitFor()
  },
  async account(page) {
    await page.goto('/h5/#/pages/user/account-manage')
    await page.getByRole('button', { name: '退出登录' }).waitFor()
  },
  async toolbox(page) {
    await openToolbox(page)
    await page.getByRole('button', { name: '添加到常用' }).click()
    // Two tools are added first, so that the managing mode opened at the end has something to
    // manage. The dialog has to be closed before that, as the button lies outside it.
    for (const name of ['证件照', '文字生图'])
      await page.getByRole('dialog').getByRole('button', { name }).click()
    await page.getByRole('button', { name: '关闭' }).click()
    await page.getByRole('button', { name: '管理' }).click()
  },
  async 'tool catalogue'(page) {
    await page.goto('/h5/#/pages/toolbox-v2/index')
    await page.getByText('热门玩法').waitFor()
  },
  async messages(page) {
    await page.goto('/h5/#/pages/message/index')
    await page.getByText('你有 2 条新回复').waitFor()
  },
  async 'complaint form'(page) {
    await page.goto('/h5/#/pages/complaint/detail')
    await page.getByRole('button', { name: '上传图片' }).waitFor()
  },
  async 'assistant at its start'(page) {
    await page.goto('/h5/#/pages/assistant/index')
    await page.getByRole('button', { name: '帮我画一只海边的猫' }).waitFor()
  },
  async 'assistant that answers'(page) {
    await page.goto('/h5/#/pages/assistant/index')
    await page.getByRole('button', { name: '帮我画一只海边的猫' }).click()
    await page.getByRole('button', { name: '前往创作' }).waitFor()
  },
  async 'table and code of the assistant'(page) {
    await page.goto('/h5/#/pages/assistant/index')
    await page.getByRole('button', { name: '键盘输入' }).click()
    // `entries()` gives 0 and then 1, and each answer brings one more button 更多. So `nth(0)` waits
    // for the first answer and `nth(1)` for the second, and no question is typed into an answer
    // that is still arriving.
    for (const [count, question] of ['列个表格', '写段代码'].entries()) {
      await page.getByRole('textbox', { name: '输入消息' }).fill(question)
      await page.getByRole('button', { name: '发送' }).click()
      await page.getByRole('button', { name: '更多' }).nth(count).waitFor()
    }
  },
  async 'earlier conversations'(page, account) {
    await page.goto('/h5/#/pages/assistant/index')
    await page.getByRole('button', { name: '帮我画一只海边的猫' }).click()
    // The list of conversations is opened only after this one has been saved, or it could still be
    // empty and never show the count of 1.
    await expect.poll(() => account.requests('AIAssistant.saveConversation')).toHaveLength(1)
    await page.getByRole('button', { name: '对话历史' }).click()
    await page.getByText('共 1 个会话').waitFor()
  },
  async conversation(page) {
    await page.goto('/h5/#/pages/user/ban-appeal')
    await page.getByText('限制已解除').waitFor()
  },
  async 'points ledger'(page) {
    await page.goto('/h5/#/pages/bill/point')
    await page.getByText('其中朗读消耗').waitFor()
  },
  async 'sign-in'(page) {
    await page.goto('/h5/#/pages/signin/index')
    await page.getByRole('button', { name: '领取' }).first().waitFor()
  },
  async 'points packages'(page) {
    await page.goto('/h5/#/pages/plans/index')
    await page.getByRole('radio', { name: '轻量套餐' }).check()
  },
  async membership(page) {
    await page.goto('/h5/#/pages/level/index')
    await page.getByRole('radio', { name: '年卡' }).check()
  },
  async teleprompter(page) {
    await page.goto('/h5/#/pages/minitools/prompter')
    // The pattern has no end, so the label may go on after these words. Pausing then gives axe a
    // screen at rest with its controls.
    await page.getByRole('button', { name: /^开始提词/ }).click()
    await page.getByRole('button', { name: '暂停' }).click()
  },
  async popup(page) {
    await page.goto('/h5/#/pages/image/banana')
    await page.getByRole('textbox').fill('海边的猫')
    await page.getByRole('button', { name: '立即生成' }).click()
    // The job has to be sent for real, with a prompt, because the dialog is the answer to it.
    await page.getByRole('dialog', { name: '提交成功' }).waitFor()
  },
}

// A test of its own for each screen means that one with barriers does not keep the others from
// being checked, and that a new entry above needs no change here.
for (const [name, open] of Object.entries(screens)) {
  test(`nobody is shut out of this screen: ${name}`, async ({ page, account }) => {
    // Who is signed in gets no login.
    if (!['login', 'registration'].includes(name))
      await account.signIn({ points: 100, works: 'samples', support: 'samples', bills: 'samples' })
    // The sign-in is done by now, so the functions can count on 100 points and the sample works,
    // support messages and bills.
    await open(page, account)
    // Without "legacy", each result is put together on a page of its own, for the sake of foreign frames.
    const { violations } = await new AxeBuilder({ page }).withTags(rules).setLegacyMode().analyze()
    // Each violation is cut down to the id of its rule and the markup of the elements concerned.
    // On failure the comparison with an empty list prints just these, which is enough to find the
    // spot.
    expect(violations.map(({ id, nodes }) => [id, ...nodes.map(({ html }) => html)])).toEqual([])
  })
}
