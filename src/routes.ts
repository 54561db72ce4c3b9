import type { Component } from 'vue'
import type { RouteSettings } from '@/shell/pages'
import HomePage from './pages/index/index.vue'

/** Their form stands on the keyboard. */
const entry = { fixed: true, keyboard: 'pan' } as const

/** Every page of the app. The first one is where it starts; a page without code is not built yet. */
export const routes: Record<string, RouteSettings> = {
  // Home and toolbox
  // It comes with the app itself: nearly everybody starts here.
  'pages/index/index': { tab: 0, component: HomePage },
  'pages/index/design-home': { page: () => import('./pages/index/design-home.vue') },
  'pages/toolbox/index': {
    tab: 2,
    background: '#E8F3FF',
    // The import sits in a function, so building the table loads nothing. Its path has to stay a
    // plain, single-quoted text: Vite can then split the page off, and routes.test.ts finds used
    // components by such quotes.
    page: () => import('./pages/toolbox/index.vue'),
  },
  'pages/toolbox-v2/index': { page: () => import('./pages/toolbox-v2/index.vue') },
  'pages/video-hub-new/index': { page: () => import('./pages/video-hub-new/index.vue') },

  // Works and assets
  'pages/works/index': {
    tab: 1,
    title: '我的作品',
    rotates: true,
    // The tab numbers run from 0 to 3 over four entries that are spread over the table: home,
    // works, toolbox and user. A tab's place follows from no order here, so a new one needs a
    // number that is still free.
    page: () => import('./pages/works/index.vue'),
  },
  'pages/works/detail': { title: '作品详情', page: () => import('./pages/works/detail.vue') },
  'pages/works/share-detail': { page: () => import('./pages/works/share-detail.vue') },
  'pages/material/index': { page: () => import('./pages/material/index.vue') },
  'pages/asset/index': { title: '资产管理', page: () => import('./pages/asset/index.vue') },
  'pages/asset/preview': { title: '预览', page: () => import('./pages/asset/preview.vue') },

  // Account and support
  'pages/message/index': {
    background: '#F5F6FA',
    page: () => import('./pages/message/index.vue'),
  },
  'pages/user/index': { tab: 3, page: () => import('./pages/user/index.vue') },
  'pages/user/login': { title: '登录', ...entry, page: () => import('./pages/user/login.vue') },
  'pages/user/sms-login': { title: '验证码登录', ...entry, page: () => import('./pages/user/sms-login.vue') },
  'pages/user/register': { ...entry, page: () => import('./pages/user/register.vue') },
  'pages/user/forget': { ...entry, page: () => import('./pages/user/forget.vue') },
  'pages/user/mobile-auth': { title: '微信授权', page: () => import('./pages/user/mobile-auth.vue') },
  'pages/user/setting': { title: '设置', page: () => import('./pages/user/setting.vue') },
  'pages/user/account-manage': { title: '账号管理', page: () => import('./pages/user/account-manage.vue') },
  'pages/user/delete-account': { title: '注销账号', page: () => import('./pages/user/delete-account.vue') },
  'pages/user/bind-phone': {
    title: '绑定手机号',
    overlay: true,
    // This form does not take over `entry` as the login pages do, so neither `fixed` nor
    // `keyboard` is set for it. A change to `entry` reaches login, sms-login, register and forget,
    // but not this page.
    page: () => import('./pages/user/bind-phone.vue'),
  },
  'pages/user/ban-appeal': { title: '账号申诉', page: () => import('./pages/user/ban-appeal.vue') },
  'pages/user/customer': { title: '客服中心', page: () => import('./pages/user/customer.vue') },
  'pages/user/service-chat': { title: '在线客服', page: () => import('./pages/user/service-chat.vue') },
  'pages/user/my-page': { title: '我的页面', page: () => import('./pages/user/my-page.vue') },
  'pages/user/my-templates': { title: '我的模板', page: () => import('./pages/user/my-templates.vue') },
  'pages/user/biometric-consent': {
    title: '人脸与声音信息授权',
    // The promise gives the module, not the component itself, which is its `default`. Calling the
    // function again after a successful load gives the same module and does not run its code
    // twice.
    page: () => import('./pages/user/biometric-consent.vue'),
  },
  'pages/complaint/index': { page: () => import('./pages/complaint/index.vue') },
  'pages/complaint/detail': { page: () => import('./pages/complaint/detail.vue') },
  'pages/complaint/bindNotify': { page: () => import('./pages/complaint/bindNotify.vue') },
  'pages/complaint/my': { page: () => import('./pages/complaint/my.vue') },
  'pages/article/index': { page: () => import('./pages/article/index.vue') },

  // Images
  'pages/certificate-photo/index': { page: () => import('./pages/certificate-photo/index.vue') },
  'pages/certificate-photo/change-bg': { page: () => import('./pages/certificate-photo/change-bg.vue') },
  'pages/certificate-photo/templates': { page: () => import('./pages/certificate-photo/templates.vue') },
  'pages/ai-photo/index': { page: () => import('./pages/ai-photo/index.vue') },
  'pages/prompt/index': { page: () => import('./pages/prompt/index.vue') },
  'pages/prompt/upload': { page: () => import('./pages/prompt/upload.vue') },
  'pages/image/banana': { page: () => import('./pages/image/banana.vue') },
  'pages/image/gpt-image': { page: () => import('./pages/image/gpt-image.vue') },
  'pages/image/seedream': { page: () => import('./pages/image/seedream.vue') },
  'pages/image/design': { page: () => import('./pages/image/design.vue') },
  'pages/image/inpaint': { page: () => import('./pages/image/inpaint.vue') },
  'pages/image/imitate': { page: () => import('./pages/image/imitate.vue') },
  'pages/image/handhold': { page: () => import('./pages/image/handhold.vue') },
  'pages/image/tryon': { page: () => import('./pages/image/tryon.vue') },
  'pages/image/index': { page: () => import('./pages/image/index.vue') },
  'pages/image/detail': { page: () => import('./pages/image/detail.vue') },

  // Video models
  'pages/video/grok': { page: () => import('./pages/video/grok.vue') },
  'pages/video/veo': { page: () => import('./pages/video/veo.vue') },
  'pages/video/jimeng': { page: () => import('./pages/video/jimeng.vue') },
  'pages/video/kling': { page: () => import('./pages/video/kling.vue') },
  'pages/video/happyhorse': { page: () => import('./pages/video/happyhorse.vue') },
  'pages/video/wanxiang': { page: () => import('./pages/video/wanxiang.vue') },
  'pages/video/sora': { page: () => import('./pages/video/sora.vue') },
  'pages/video/reference-video': { page: () => import('./pages/video/reference-video.vue') },
  'pages/video/hailuo': { page: () => import('./pages/video/hailuo.vue') },

  // Digital humans
  'pages/dh/digital-human-clone': { page: () => import('./pages/dh/digital-human-clone.vue') },
  'pages/dh/digital-human-pro': { page: () => import('./pages/dh/digital-human-pro.vue') },
  'pages/dh/avatar-digital-human': { page: () => import('./pages/dh/avatar-digital-human.vue') },
  'pages/dh/animate-anyone': { page: () => import('./pages/dh/animate-anyone.vue') },

  // Assistant
  'pages/assistant/index': {
    title: 'AI 助手',
    fixed: true,
    // `fixed` stands alone here, without the `keyboard` setting that `entry` would bring along.
    // The player and the poster do the same.
    page: () => import('./pages/assistant/index.vue'),
  },

  // Video workflows
  'pages/works/case': { title: '案例展示', page: () => import('./pages/works/case.vue') },
  'pages/works/case-detail': {
    title: '案例详情',
    // The headings group pages by purpose, not by folder: this one lies in works but belongs to
    // the workflows. Entries may move between groups without effect on their paths. The one place
    // that counts is the first, since an object keeps such keys in the order they were written;
    // nothing may go above 'pages/index/index'.
    page: () => import('./pages/works/case-detail.vue'),
  },
  'pages/works/shot': { title: '作品详情', page: () => import('./pages/works/shot.vue') },
  'pages/works/role': { title: '角色演员', page: () => import('./pages/works/role.vue') },
  'pages/creator/index': { page: () => import('./pages/creator/index.vue') },
  'pages/upstream/create': { page: () => import('./pages/upstream/create.vue') },
  'pages/video/create': { page: () => import('./pages/video/create.vue') },
  'pages/video/shortStory': { page: () => import('./pages/video/shortStory.vue') },
  'pages/video/hotcopy': { page: () => import('./pages/video/hotcopy.vue') },
  'pages/video/hotcopyWorkspace': { page: () => import('./pages/video/hotcopyWorkspace.vue') },
  'pages/video/allround': { page: () => import('./pages/video/allround.vue') },
  'pages/video/allroundWorkspace': { page: () => import('./pages/video/allroundWorkspace.vue') },

  // Stories
  'pages/drama/drama/index': { page: () => import('./pages/drama/drama/index.vue') },
  'pages/video/comic': { page: () => import('./pages/video/comic.vue') },

  // Video tools
  'pages/video-text/extractText': { page: () => import('./pages/video-text/extractText.vue') },
  'pages/video-text/extractHistory': { page: () => import('./pages/video-text/extractHistory.vue') },
  'pages/video/removeWatermark': { page: () => import('./pages/video/removeWatermark.vue') },
  'pages/video/removeSubtitle': { page: () => import('./pages/video/removeSubtitle.vue') },
  'pages/video/removeImageSubtitle': { page: () => import('./pages/video/removeImageSubtitle.vue') },
  'pages/video/removeWatermarkSuccess': {
    // Each key is the path of its file without './' and '.vue'. No check enforces this:
    // routes.test.ts sees whether a file is named somewhere, not under which key. A key with a
    // slip in it would pass the test, and links to the right path would find no entry.
    page: () => import('./pages/video/removeWatermarkSuccess.vue'),
  },
  'pages/video/videoList': { page: () => import('./pages/video/videoList.vue') },
  'pages/video/player': {
    rotates: true,
    fixed: true,
    page: () => import('./pages/video/player.vue'),
  },
  'pages/video/videoEdit': { page: () => import('./pages/video/videoEdit.vue') },
  'pages/video/videoEditHistory': {
    title: '编辑历史',
    // Keys are compared letter by letter, and both styles occur in this folder, 'videoEditHistory'
    // as well as 'motion-control'. Links have to use the exact spelling, so renaming a key means
    // changing every link to it.
    page: () => import('./pages/video/videoEditHistory.vue'),
  },
  'pages/video/upscale': { page: () => import('./pages/video/upscale.vue') },
  'pages/video/motion-control': { page: () => import('./pages/video/motion-control.vue') },
  'pages/video/redraw': { title: '视频重绘', page: () => import('./pages/video/redraw.vue') },

  // Audio and music
  'pages/music/index': { page: () => import('./pages/music/index.vue') },
  'pages/music/history': { page: () => import('./pages/music/history.vue') },
  'pages/audio/tts': { page: () => import('./pages/audio/tts.vue') },

  // Marketing
  'pages/agent/product-video': { page: () => import('./pages/agent/product-video.vue') },
  'pages/agent/workflow-list': { page: () => import('./pages/agent/workflow-list.vue') },
  'pages/agent/workflow-detail': { page: () => import('./pages/agent/workflow-detail.vue') },
  'pages/agent/marketing-master': { page: () => import('./pages/agent/marketing-master.vue') },
  'pages/agent/marketing-master-list': { page: () => import('./pages/agent/marketing-master-list.vue') },
  'pages/agent/marketing-master-detail': { page: () => import('./pages/agent/marketing-master-detail.vue') },
  'pages/copywriting/index': { page: () => import('./pages/copywriting/index.vue') },
  'pages/copywriting/create': { page: () => import('./pages/copywriting/create.vue') },
  'pages/copywriting/result': { page: () => import('./pages/copywriting/result.vue') },
  'pages/video/video-sales': { page: () => import('./pages/video/video-sales.vue') },
  'pages/video/product-note': { page: () => import('./pages/video/product-note.vue') },
  'pages/video/kelingMix': { page: () => import('./pages/video/kelingMix.vue') },
  'pages/video/medical-process': { page: () => import('./pages/video/medical-process.vue') },
  'pages/video/slim-process': { page: () => import('./pages/video/slim-process.vue') },
  'pages/geo/index': { page: () => import('./pages/geo/index.vue') },
  'pages/geo/history': { page: () => import('./pages/geo/history.vue') },

  // Points and membership
  'pages/plans/index': { title: '积分充值', page: () => import('./pages/plans/index.vue') },
  'pages/bill/point': { page: () => import('./pages/bill/point.vue') },
  'pages/bill/order': { page: () => import('./pages/bill/order.vue') },
  'pages/bill/balance': { page: () => import('./pages/bill/balance.vue') },
  'pages/signin/index': { background: '#E8F3FF', page: () => import('./pages/signin/index.vue') },
  'pages/dealer/index': { page: () => import('./pages/dealer/index.vue') },
  'pages/dealer/rule': { page: () => import('./pages/dealer/rule.vue') },
  'pages/dealer/member-rule': { page: () => import('./pages/dealer/member-rule.vue') },
  'pages/dealer/team': { page: () => import('./pages/dealer/team.vue') },
  'pages/dealer/order': { page: () => import('./pages/dealer/order.vue') },
  'pages/dealer/withdrawal': { page: () => import('./pages/dealer/withdrawal.vue') },
  'pages/dealer/withdrawal-rule': { page: () => import('./pages/dealer/withdrawal-rule.vue') },
  'pages/dealer/poster': { fixed: true, page: () => import('./pages/dealer/poster.vue') },
  'pages/level/index': { title: '会员中心', page: () => import('./pages/level/index.vue') },

  // Mini tools
  'pages/minitools/grid9': { title: '九宫格切图', page: () => import('./pages/minitools/grid9.vue') },
  'pages/minitools/compress': { title: '图片压缩', page: () => import('./pages/minitools/compress.vue') },
  'pages/minitools/qrcode': { title: '二维码生成', page: () => import('./pages/minitools/qrcode.vue') },
  'pages/minitools/unit': { title: '单位换算', page: () => import('./pages/minitools/unit.vue') },
  'pages/minitools/loan': { title: '贷款计算器', page: () => import('./pages/minitools/loan.vue') },
  'pages/minitools/trash': { title: '垃圾分类', page: () => import('./pages/minitools/trash.vue') },
  'pages/minitools/prompter': { title: '提词器', page: () => import('./pages/minitools/prompter.vue') },
  'pages/minitools/bmi': { title: '身体指标计算', page: () => import('./pages/minitools/bmi.vue') },
  'pages/minitools/calc': { title: '万能计算器', page: () => import('./pages/minitools/calc.vue') },
  'pages/minitools/crop': { title: '图片裁剪', page: () => import('./pages/minitools/crop.vue') },
  'pages/minitools/watermark': { title: '图片加水印', page: () => import('./pages/minitools/watermark.vue') },
  'pages/minitools/convert': { title: '图片格式转换', page: () => import('./pages/minitools/convert.vue') },
  'pages/minitools/pickcolor': { title: '图片取色', page: () => import('./pages/minitools/pickcolor.vue') },
  'pages/minitools/wordcount': { title: '字数统计', page: () => import('./pages/minitools/wordcount.vue') },
  'pages/minitools/dedup': { title: '文本去重', page: () => import('./pages/minitools/dedup.vue') },
  'pages/minitools/base64': { title: 'Base64 编解码', page: () => import('./pages/minitools/base64.vue') },
  'pages/minitools/timestamp': { title: '时间戳转换', page: () => import('./pages/minitools/timestamp.vue') },
  'pages/minitools/radix': { title: '进制转换', page: () => import('./pages/minitools/radix.vue') },
  'pages/minitools/color': { title: '颜色转换', page: () => import('./pages/minitools/color.vue') },
  'pages/minitools/hot': { title: '今日热搜', page: () => import('./pages/minitools/hot.vue') },
  'pages/minitools/copywriting': {
    title: '文案灵感',
    // Not to be mixed up with 'pages/copywriting/index', which has its own component. Last names
    // such as index, history, detail and create occur several times, so only the full path tells
    // pages apart.
    page: () => import('./pages/minitools/copywriting.vue'),
  },
  'pages/minitools/texttool': { title: '文本工具', page: () => import('./pages/minitools/texttool.vue') },
  'pages/minitools/calendar': { title: '运营日历', page: () => import('./pages/minitools/calendar.vue') },
  'pages/minitools/interact': { title: '互动素材', page: () => import('./pages/minitools/interact.vue') },
  'pages/minitools/qc': { title: '文案质检', page: () => import('./pages/minitools/qc.vue') },
  'pages/minitools/news': { title: '资讯选题', page: () => import('./pages/minitools/news.vue') },
  'pages/minitools/longimage': { title: '长图拼接', page: () => import('./pages/minitools/longimage.vue') },
}

// `Object.values` hands out the settings objects themselves, so what is set on them here changes
// the table. An entry such as { title: 'X' } keeps its title and gains the two fields below. This
// has to come after the whole table; an entry added later without code would stay without a page.
for (const settings of Object.values(routes)) {
  // Either form of code is enough. The home page has `component` and no `page`, so asking for
  // `page` alone would mark it as unbuilt.
  if (settings.component || settings.page) continue
  // After the next line the entry has a `page` like any other, and its missing code could no
  // longer be noticed. This mark keeps the difference.
  settings.isUnbuilt = true
  // All such entries share one module. Its quoted path also counts as a use in routes.test.ts, so
  // unbuilt.vue passes there even while no entry needs it.
  settings.page = () => import('./pages/unbuilt.vue')
}

// What pages share, to look at and try out. Not part of a build for users.
if (import.meta.env.MODE === 'demo') {
  // Vite replaces this call with an object that leads from each matching path to a function
  // importing that file, so the pattern must be written out here and cannot be computed. A single
  // star takes files directly in the folder, not in folders below it, which is also what the
  // exception in routes.test.ts allows. `MODE` is fixed when Vite builds, so in other modes the
  // condition is constantly false.
  const pages = import.meta.glob<{ default: Component }>('./pages/demo/*.vue')
  // './pages/demo/buttons.vue' becomes 'pages/demo/buttons': 2 characters go at the front and the
  // 4 of '.vue' at the end. Another pattern above would need other numbers. The new keys come
  // after those of the table, so the app still starts at home. The functions already have the form
  // that `page` takes and are put in as they are.
  for (const [file, page] of Object.entries(pages)) routes[file.slice(2, -4)] = { page }
}
