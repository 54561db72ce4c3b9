/*
 * Works out what an account earns through the people it has invited, and lets it withdraw that
 * money. The tree exists only as the `inviter` of each account: `levelsOf` searches downwards for
 * friends and their friends, while `payCommissions` climbs from a buyer to at most two inviters. A
 * level's index, 0 or 1, also picks its percentage in `ratios`. Balances come from commission
 * movements but team figures from purchases, so both rely on `shareOf` to agree.
 */
import { sample } from '../samples'
import {
  asNumber,
  asText,
  dateText,
  pageOf,
  refuse,
  type PublicMethods,
  type ServiceMethods,
  type SignedInCall,
} from '../service'
import { allAccounts, clientNamed, createAccount, newId, timeOf, type Account } from '../state'
import { tenant } from '../tenant'
import { commissionsOf, moveCommission } from './commissions'
import { drawCode } from './invitationCode'
import type { Purchase } from './purchases'

const day = 86_400_000

/** Percent of what a friend pays, for who has invited them and for who has invited that one. */
const ratios = [20, 10]

/**
 * Compares by identity, so `inviter` has to be the very object that stands in `allAccounts`, not a
 * copy.
 */
const guestsOf = (account: Account) => allAccounts.filter(({ inviter }) => inviter === account)
/** The friends of the account, and their friends; the newest first. */
const levelsOf = (account: Account) => {
  // `filter` has made a new array, so reversing it in place leaves `allAccounts` as it was.
  const friends = guestsOf(account).reverse()
  return [friends, friends.flatMap((friend) => guestsOf(friend).reverse())] as const
}

/**
 * Orders still to be paid (0) or closed (3) add nothing to the team's figures.
 */
const isPaid = ({ status }: Purchase) => status === 1 || status === 2
/**
 * Price times percent is the share in hundredths of a yuan, rounded there before dividing: 9.99 at
 * 20 percent gives 199.8, then 200, then 2 yuan.
 */
const shareOf = ({ price }: Purchase, level: number) => Math.round(price * ratios[level]!) / 100

/** Pays a commission to the buyer's inviter, and to the inviter's own. */
export function payCommissions(buyer: Account, purchase: Purchase, at?: number) {
  const what = purchase.kind === 'package' ? '开通会员' : '充值算力'
  // The place in this array is the level: the direct inviter gets 20 percent and the one above 10.
  // For a buyer whom nobody invited both are undefined, and nothing is paid.
  const inviters = [buyer.inviter, buyer.inviter?.inviter]
  for (const [level, inviter] of inviters.entries()) {
    if (inviter) moveCommission(inviter, shareOf(purchase, level), `${buyer.nickname} ${what}分成`, true, at)
  }
}

/**
 * The name is matched before paging, so pages are cut from the matches; an empty search text
 * matches everyone.
 */
const rowsFor = <Row extends { nickname: string }>(rows: Row[], { body }: SignedInCall) =>
  pageOf(
    rows.filter(({ nickname }) => nickname.includes(asText(body.nickname))),
    body,
  )

function members(account: Account) {
  const paid = (member: Account, kind: Purchase['kind'], level: number) =>
    member.purchases
      .filter((purchase) => isPaid(purchase) && purchase.kind === kind)
      .reduce((sum, purchase) => sum + shareOf(purchase, level), 0)
      .toFixed(2)

  // Members fill only the two columns of their own level and show 0 in the others. `inviter` is
  // certain to be set, since `levelsOf` found them by it.
  return levelsOf(account).map((level, index) =>
    level.map((member) => ({
      id: member.id,
      avatar: member.avatar,
      nickname: member.nickname,
      first_uid: member.inviter!.id,
      second_uid: member.inviter!.inviter?.id ?? 0,
      create_at: dateText(member.joinedAt),
      first_vip_contribute: index ? 0 : paid(member, 'package', 0),
      first_point_contribute: index ? 0 : paid(member, 'point', 0),
      second_vip_contribute: index ? paid(member, 'package', 1) : 0,
      second_point_contribute: index ? paid(member, 'point', 1) : 0,
    })),
  )
}

/**
 * Each order carries the index of its level along, because sorting by time mixes the levels and
 * `shareOf` still needs it.
 */
const ordersOf = (account: Account) =>
  levelsOf(account)
    .flatMap((level, index) =>
      level.flatMap((buyer) => buyer.purchases.filter(isPaid).map((order) => ({ buyer, order, index }))),
    )
    .sort((one, other) => other.order.createdAt - one.order.createdAt)

/** The tenant's rules for withdrawals. */
function rulesFor({ client }: SignedInCall) {
  // The client's own settings override the common ones name by name. With `||` below, a limit of 0
  // counts as not set and becomes 50,000 yuan or 3 a day.
  const settings: Record<string, unknown> = { ...tenant, ...client.tenant }
  const rule = (name: string) => asNumber(settings[name])
  return {
    withdrawal_fee: rule('withdrawal_fee'),
    min_withdrawal: rule('min_withdrawal'),
    max_withdrawal: rule('max_withdrawal') || 50_000,
    daily_withdrawal_limit: rule('daily_withdrawal_limit') || 3,
    min_valid_orders: rule('min_valid_orders'),
    min_dealer_days: rule('min_dealer_days'),
  }
}

/**
 * Serves as a key too: `withdrawalsToday` recognises withdrawals by this exact text, so one booked
 * with another note would not count towards the daily limit.
 */
const withdrawalNote = '提现至微信'
/**
 * Compares calendar days, not the last 24 hours: a withdrawal just before midnight no longer
 * counts just after it.
 */
const withdrawalsToday = ({ account, now }: SignedInCall) =>
  account.commissions.filter(
    ({ notes, at }) => notes === withdrawalNote && dateText(at).slice(0, 10) === dateText(now).slice(0, 10),
  ).length

/** Why the account may not withdraw yet. */
function objections(call: SignedInCall): string[] {
  const { min_valid_orders: orders, min_dealer_days: days } = rulesFor(call)
  // An objection that doesn't apply leaves false, which the filter drops, so an empty result means
  // that nothing stands in the way. Orders of both levels count.
  return [
    ordersOf(call.account).length < orders && `有效订单不足 ${orders} 笔`,
    call.now < call.account.joinedAt + days * day && `成为分销员未满 ${days} 天`,
  ].filter((reason) => reason !== false)
}

export const publicDealerMethods: PublicMethods = {
  'Dealer.GetLevelList': () => ({
    list: [{ name: '推广员', type: 1, first_income: ratios[0], second_income: ratios[1] }],
  }),
}

export const dealerMethods: ServiceMethods = {
  'MemberCard.getVipStatus': ({ account }) =>
    account.level
      ? { is_vip: 1, vip_expire_at: dateText(account.memberUntil), vip_source: 'card' }
      : { is_vip: 0, vip_expire_at: '' },

  'Dealer.GetPosterList': () => ({
    list: [
      { title: '一句话做出好作品', image_url: sample('poster-studio.svg') },
      { title: '把想象变成短片', image_url: sample('poster-night.svg') },
      { title: '和朋友一起创作', image_url: sample('poster-friends.svg') },
    ],
  }),
  'Dealer.GetQrcode': ({ account, site }) => ({
    url: site + drawCode(String(account.id), `${site}/h5/?user_id=${account.id}`),
  }),

  'Dealer.GetTeamInfo'({ account }) {
    const [first, second] = levelsOf(account).map(({ length }) => length) as [number, number]
    return { teamCount: first + second, firstCount: first, secondCount: second }
  },
  'Dealer.GetTeamList'(call) {
    const [first = [], second = []] = members(call.account)
    // Type 0 lists everybody, 1 the friends and 2 their friends; any other number gives an empty
    // list.
    return rowsFor([[...first, ...second], first, second][asNumber(call.body.type)] ?? [], call)
  },

  'Dealer.GetBillInfo'({ account }) {
    const orders = ordersOf(account)
    const sum = orders.reduce((total, { order }) => total + order.price, 0)
    return { orderCount: orders.length, orderPrice: sum.toFixed(2) }
  },
  'Dealer.GetDealerOrder': (call) =>
    rowsFor(
      ordersOf(call.account).map(({ buyer: { nickname }, order, index }) => ({
        id: order.id,
        type: order.kind === 'package' ? 1 : 2,
        commission: shareOf(order, index).toFixed(2),
        order_price: order.price.toFixed(2),
        nickname,
        provider_nickname: nickname,
      })),
      call,
    ),

  'Dealer.GetTodayWithdrawalCount': (call) => ({ count: withdrawalsToday(call), ...rulesFor(call) }),
  'Dealer.GetWithdrawalEligibility'(call) {
    const reasons = objections(call)
    return { eligible: !reasons.length, reasons }
  },
  'Dealer.Withdrawal'(call) {
    const { account, body } = call
    const rules = rulesFor(call)
    const price = asNumber(body.price)
    // The first entry that is true supplies the message, so their order matters. The minimum is at
    // least 0.01 even if the tenant sets none: a negative price would otherwise be booked below as
    // a gain.
    const refusals: [boolean, string][] = [
      [!asText(body.qrcode), '请上传微信收款码'],
      [price < Math.max(rules.min_withdrawal, 0.01), `单笔最低提现 ¥${rules.min_withdrawal || 0.01}`],
      [price > rules.max_withdrawal, `单笔最高提现 ¥${rules.max_withdrawal}`],
      [price > commissionsOf(account).balance, '可提现余额不足'],
      [withdrawalsToday(call) >= rules.daily_withdrawal_limit, '今日提现次数已用完，请明天再试'],
    ]
    const reason = objections(call)[0] ?? refusals.find(([isWrong]) => isWrong)?.[1]
    if (reason) return refuse(400, reason)
    // The negative amount makes `isEarned` default to false, so the balance falls while the total
    // ever earned stays.
    moveCommission(account, -price, withdrawalNote)
    return {}
  },
}

const names =
  '小雨 阿杰 晨曦 Momo 老周 南风 可乐加冰 林深见鹿 Kiki 大鹏 橙子 星野 阿宁 木木 青禾 Leo 团子 夏至'.split(
    ' ',
  )
const faces = 'girl panda cat-1 duck robot cat-3 toy cactus'.split(' ')
const goods = [
  { kind: 'point', name: '高能套餐', points: 9210, level: 0, price: 68 },
  { kind: 'package', name: '月卡', points: 1000, level: 1, price: 29 },
  { kind: 'point', name: '标准套餐', points: 4600, level: 0, price: 38 },
  { kind: 'package', name: '年卡', points: 12_000, level: 3, price: 199 },
] as const

/** Gives the account 21 friends and these 15 of their own, who have bought things over the last two months. */
export function addTeam(account: Account) {
  const now = timeOf(account.client)
  // They are nobody whom a test would look at.
  const elsewhere = clientNamed(`${account.client.name}/team`)
  const friends: Account[] = []
  for (let index = 0; index < 36; index++) {
    // Indexes 0 to 20 are the account's own friends. The other 15 go to the first seven of these
    // in turn: 21, 28 and 35 to friend 0, 22 and 29 to friend 1.
    const inviter = index < 21 ? account : friends[index % 7]!
    // There are 18 names, so from index 18 on the number is appended to keep nicknames distinct.
    const nickname = names[index % names.length]! + (index < names.length ? '' : index)
    const avatar = index % 9 === 8 ? '' : sample(`${faces[index % faces.length]}.webp`)
    // Index 0 joined 60 days ago and index 35 joined 25 days ago, so later accounts are also the
    // newer ones.
    const joinedAt = now - (60 - index) * day
    friends.push(createAccount(elsewhere, { nickname, avatar, inviter, joinedAt }))
  }
  for (let index = 0; index < 58; index++) {
    const createdAt = now - (58 - index) * 0.4 * day - 8 * day
    // 5 and 36 share no factor, so the first 36 purchases reach 36 different buyers: index 7 goes
    // to 35, index 8 to 4.
    const buyer = friends[(index * 5) % friends.length]!
    const purchase: Purchase = {
      ...goods[index % goods.length]!,
      id: newId(),
      productions: 0,
      product: '',
      order_no: `D${createdAt.toFixed()}`,
      status: 1,
      createdAt,
    }
    // The loop runs from the oldest purchase to the newest, so putting each in front leaves the
    // newest first.
    buyer.purchases.unshift(purchase)
    // Passes the time of the purchase; otherwise the whole history of commissions would be dated
    // now.
    payCommissions(buyer, purchase, createdAt)
    if (index === 30) moveCommission(account, -200, withdrawalNote, false, createdAt + 1000)
  }
}
