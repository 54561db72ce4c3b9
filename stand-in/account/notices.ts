/*
 * Supplies the bottom navigation, the pop-up notices and the list of user notices from constants
 * built once at load. The navigation and pop-ups are public methods; the user notices belong to
 * the service methods.
 */
import { sample } from '../samples'
import type { PublicMethods, ServiceMethods } from '../service'

/**
 * Without an icon both addresses stay empty texts. With 'home' they come from tab-home.svg and,
 * for the active state, tab-home-on.svg.
 */
const tab = (name: string, target: string, icon = '') => ({
  name,
  target,
  icon_url: icon && sample(`tab-${icon}.svg`),
  active_icon_url: icon && sample(`tab-${icon}-on.svg`),
  status: 1,
})

/**
 * Numbers follow the position: the first tab gets id 1 and sort 0, the last id 5 and sort 4.
 * Moving a tab therefore changes its id too.
 */
const bottomNavs = [
  tab('首页', '/pages/index/index', 'home'),
  tab('工具箱', '/pages/toolbox/index', 'tools'),
  tab('AI助手', '/pages/assistant/index'),
  tab('作品', '/pages/works/index', 'works'),
  tab('我的', '/pages/user/index', 'user'),
].map((entry, index) => ({ ...entry, id: index + 1, sort: index }))

/**
 * The content is HTML, and its link holds a page path of the app.
 */
const popupNotices = [
  {
    id: 11,
    type: 3,
    title: '水墨模板限时开放',
    content: `<p>12 月 31 日前，水墨山水模板<b>不需要会员</b>。</p><p><img src="${sample('moon-wide.webp')}"></p><p><a href="/pages/image/banana">去试一试</a></p>`,
    popup_once: 1,
  },
  {
    id: 12,
    type: 1,
    title: '作品保存 7 天',
    content: '<p>超过 7 天的作品会自动清除：</p><ul><li>请及时下载</li><li>素材不受影响</li></ul>',
    popup_once: 1,
  },
]

const userNotices = [
  {
    id: 21,
    title: '新年期间客服时间',
    content:
      '<p>12 月 31 日至 1 月 3 日，客服在每天 9:00 至 21:00 回复。</p><p>其他时间提交的反馈会在次日上午处理。</p><p>祝您新年快乐！</p>',
    published_at: '2026-12-28 10:00:00',
  },
  {
    id: 22,
    title: '视频模型升级',
    content: '<p>即梦与可灵已更新到最新版本，画面更稳定。</p><p>价格不变。</p>',
    published_at: '2026-12-15 18:30:00',
  },
]

export const publicNoticeMethods: PublicMethods = {
  'Tenant.GetBottomNavs': () => ({ data: bottomNavs, version: 1 }),
  'Tenant.ClearBottomNavCache': () => ({}),
  // Only the demonstration has some: they would cover the home page of every test.
  'Tenant.GetPopupNotice': ({ client }) => ({ list: client.name ? [] : popupNotices }),
}

export const noticeMethods: ServiceMethods = {
  'Tenant.userNoticeList': () => ({ list: userNotices }),
}
