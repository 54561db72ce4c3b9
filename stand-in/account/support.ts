/*
 * Plays the staff side of support: complaints, the appeal against a restriction and the service
 * chat. All three are talks, and an answer is stored at once with a time in the future, so no
 * timer is needed; it shows up when a later request comes after that time. Unread counts and the
 * end of a restriction are worked out from the same times on each request. Opening a talk marks it
 * as read, while lists and counters leave it as it is.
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
} from '../service'
import { newId, timeOf, type Account } from '../state'

/** What a user and the staff write to each other. A message can be read once its time has come. */
interface Talk {
  /**
   * The time may lie ahead, so go through arrived or answersIn instead of showing this array
   * directly.
   */
  messages: { from: 'user' | 'staff'; text: string; at: number }[]
  /**
   * Staff messages later than this moment count as unread once they have arrived.
   */
  readUntil: number
}

interface Complaint extends Talk {
  id: number
  createdAt: number
  type: string
  description: string
  images: string
  /** When the staff were done with it. */
  closedAt?: number
}

/** All conversations of an account with the staff. */
export interface Support {
  /**
   * Newest first: Complaint.Submit puts new ones at the front.
   */
  complaints: Complaint[]
  appeal: Talk
  service: Talk
}

/** How long the staff take. */
const answerAfter = 8000

/**
 * Stores the user's message together with the staff's answer, which becomes visible 8 seconds
 * later. An empty text throws before anything is stored.
 */
function say(talk: Talk, text: string, answer: string, now: number) {
  if (!text) throw refuse(400, '非法请求：请输入内容')
  talk.messages.push({ from: 'user', text, at: now }, { from: 'staff', text: answer, at: now + answerAfter })
}
/**
 * Messages are not stored in order of time: a second question 3 seconds after the first is pushed
 * behind an answer due at 8 seconds. Sorting works on the filtered copy, so the stored array keeps
 * its order.
 */
const arrived = ({ messages }: Talk, now: number) =>
  messages.filter(({ at }) => at <= now).sort((one, other) => one.at - other.at)
const answersIn = (talk: Talk, now: number) => arrived(talk, now).filter(({ from }) => from === 'staff')
const unreadIn = (talk: Talk, now: number) =>
  answersIn(talk, now).filter(({ at }) => at > talk.readUntil).length

/**
 * Marks everything up to now as read and returns it. An answer still on its way has a later time,
 * so it will count as unread when it arrives.
 */
function read(talk: Talk, now: number) {
  talk.readUntil = now
  return arrived(talk, now)
}

/** The first answer to an appeal ends the restriction. */
const isBanned = ({ banReason, support }: Account, now: number) =>
  banReason !== '' && !answersIn(support.appeal, now).length

/** Refuses the orders of a restricted account. */
export function refuseBanned(account: Account) {
  // Callers pass no time, so it is taken from the account's client.
  if (isBanned(account, timeOf(account.client))) throw refuse(2403, '账号已被封禁，如有疑问请联系客服申诉')
}

/**
 * The position is the status number that complaintRecord works out.
 */
const statusTexts = ['待处理', '处理中', '已处理', '已完成']

/**
 * Builds the complaint's entry for the list and the detail without marking anything as read.
 */
function complaintRecord(complaint: Complaint, now: number) {
  const { id, type, description, images, createdAt, closedAt } = complaint
  const answers = answersIn(complaint, now)
  // Closing outranks answers: a closed complaint has status 3 even when the staff have written.
  // Otherwise it is 1 once an answer has arrived and 0 before that.
  const status = closedAt ? 3 : answers.length ? 1 : 0
  // The first 16 characters of the date text are kept; a missing time gives an empty text.
  const format = (time?: number) => (time ? dateText(time).slice(0, 16) : '')
  return {
    id,
    type,
    status,
    status_text: statusTexts[status],
    description,
    description_preview: description.slice(0, 60),
    images,
    unread_count: unreadIn(complaint, now),
    created_at_format: format(createdAt),
    last_reply_at_format: format(answers.at(-1)?.at),
    processed_at_format: format(closedAt),
  }
}

function complaintOf({ support }: Account, id: unknown) {
  // Only the account's own complaints are searched, so the id of another account's complaint is
  // answered like an unknown one.
  const complaint = support.complaints.find((candidate) => candidate.id === asNumber(id))
  if (!complaint) throw refuse(404, '反馈不存在')
  return complaint
}

/**
 * The service chat is not part of the total, only complaints and the appeal.
 */
function unreadTotals({ support }: Account, now: number) {
  const feedback = support.complaints.reduce((sum, complaint) => sum + unreadIn(complaint, now), 0)
  const ban = unreadIn(support.appeal, now)
  return { feedback, ban, total: feedback + ban }
}

/**
 * Fetching the messages also marks the talk as read, so the unread count of the appeal drops to 0
 * after banTicketInit.
 */
const ticketMessages = (talk: Talk, now: number) =>
  read(talk, now).map(({ from, text, at }) => ({
    sender: from === 'user' ? 'user' : 'admin',
    content: text,
    created_at: dateText(at),
  }))

export const supportMethods: ServiceMethods = {
  'Tenant.messageUnreadTotal': ({ account, now }) => unreadTotals(account, now),

  'Complaint.UnreadCount': ({ account, now }) => ({ total: unreadTotals(account, now).feedback }),
  'Complaint.MyList': ({ account, body, now }) => {
    const { list, total } = pageOf(account.support.complaints, body)
    return { list: list.map((complaint) => complaintRecord(complaint, now)), total }
  },
  'Complaint.Submit': ({ account, body, now }) => {
    const description = asText(body.description)
    if (!description || !asText(body.contact)) return refuse(400, '请填写完整信息')
    const answer = '您好，您的反馈已收到，我们正在核实，有结果会在这里告诉您。'
    // The user's description stays outside the messages; the talk begins with the staff's answer,
    // due in 8 seconds. With readUntil at now, that answer then counts as one unread message.
    const complaint: Complaint = {
      id: newId(),
      createdAt: now,
      type: asText(body.type),
      description,
      images: asText(body.images),
      messages: [{ from: 'staff', text: answer, at: now + answerAfter }],
      readUntil: now,
    }
    account.support.complaints.unshift(complaint)
    return { id: complaint.id }
  },
  'Complaint.Detail': ({ account, body, now }) => {
    const complaint = complaintOf(account, body.id)
    // Reading comes before complaintRecord below, so the returned unread_count is already 0.
    const replies = read(complaint, now).map(({ from, text, at }, index) => ({
      id: index + 1,
      role: from === 'user' ? 'user' : 'admin',
      content: text,
      created_at: dateText(at),
      created_at_format: dateText(at).slice(0, 16),
    }))
    return { ...complaintRecord(complaint, now), replies }
  },
  'Complaint.Reply': ({ account, body, now }) => {
    const complaint = complaintOf(account, body.complaint_id)
    say(complaint, asText(body.content), '收到，已记录下来，请留意这里的回复。', now)
    return {}
  },

  'Tenant.banNotice': ({ account, now }) => {
    // The ticket number is the account's id, and 0 as long as nobody has written in the appeal.
    // The reason is still returned after the restriction has ended, so banned is what tells the
    // state.
    const { appeal } = account.support
    const answer = answersIn(appeal, now).at(-1)
    return {
      banned: isBanned(account, now),
      reason: account.banReason,
      ticket_id: appeal.messages.length ? account.id : 0,
      unread: unreadIn(appeal, now),
      last_reply_at: answer ? dateText(answer.at) : '',
    }
  },
  'Tenant.banTicketInit': ({ account, now }) => ({
    banned: isBanned(account, now),
    reason: account.banReason,
    messages: ticketMessages(account.support.appeal, now),
  }),
  'Tenant.banTicketSend': ({ account, body, now }) => {
    // The restriction lasts until the first answer arrives, so further messages are accepted for 8
    // seconds after the first appeal and refused from then on.
    if (!isBanned(account, now)) return refuse(400, '非法请求：账号未被限制，无需申诉')
    const answer = '您好，已核实您的情况，账号限制已解除。请遵守平台规范，祝您创作愉快。'
    say(account.support.appeal, asText(body.content), answer, now)
    return {}
  },
  'Tenant.serviceTicketInit': ({ account, now }) => ({
    messages: ticketMessages(account.support.service, now),
  }),
  'Tenant.serviceTicketSend': ({ account, body, now }) => {
    const answer = '您好，客服已收到您的问题，正在查询，请稍候。'
    say(account.support.service, asText(body.content), answer, now)
    return {}
  },
}

export const publicSupportMethods: PublicMethods = {
  'Complaint.BindNotify': ({ body }) =>
    asText(body.code) ? { id: newId(), template_id: 'feedback-answered' } : refuse(400, '微信授权已失效'),
}

/** One complaint in each state, a question to the staff and, unless there is a restriction now, an appeal that has ended well. */
export function addSupport({ client, banReason, support }: Account) {
  const now = timeOf(client)
  const ago = (minutes: number) => now - minutes * 60_000
  // Fields in given replace the defaults, since they are spread last. Reading stopped 60 minutes
  // ago, so in the second complaint the answers from 30 and 12 minutes ago are unread and the one
  // from 1426 minutes ago is not.
  const complaint = (minutes: number, given: Partial<Complaint>): Complaint => ({
    id: newId(),
    createdAt: ago(minutes),
    type: 'other',
    description: '',
    images: '',
    messages: [],
    readUntil: ago(60),
    ...given,
  })
  // The three examples come out as status 0 without an answer, 1 with answers and 3 with closedAt.
  support.complaints = [
    complaint(3, {
      type: 'feature_unavailable',
      description: '工具箱里的图片裁剪点了没有反应，重启后也一样。',
    }),
    complaint(1440, {
      type: 'duplicate_charge',
      description: '昨晚做的两条视频都失败了，积分只退回了一条的。截图在下面，麻烦看一下。',
      images: [sample('sea.webp'), sample('neon.webp')].join(),
      messages: [
        {
          from: 'staff',
          text: '您好，已经查到这两条任务。第二条的 60 积分没有自动退回，我们正在为您补退。',
          at: ago(1426),
        },
        { from: 'user', text: '好的，大概多久能到账？', at: ago(1424) },
        { from: 'staff', text: '10 分钟内到账，可以在“我的积分”里看到。', at: ago(30) },
        { from: 'staff', text: '60 积分已经退回，请查收。', at: ago(12) },
      ],
    }),
    complaint(9000, {
      type: 'invoice_issue',
      description: '上个月的会员费用需要开一张发票，抬头是个人。',
      messages: [{ from: 'staff', text: '发票已发送到您填写的邮箱。', at: ago(8800) }],
      closedAt: ago(8700),
    }),
  ]
  support.service = {
    readUntil: now,
    messages: [
      { from: 'user', text: '会员或套餐的有效期怎么算', at: ago(300) },
      { from: 'staff', text: '会员自付款成功时生效，到期后自动结束，不会自动续费。', at: ago(295) },
    ],
  }
  // An answered appeal would lift the restriction at once, so a restricted account does not get
  // the example below.
  if (banReason) return
  support.appeal = {
    readUntil: now,
    messages: [
      { from: 'user', text: '我的账号突然不能生成了，最近只做过产品图，请帮忙看看。', at: ago(20_000) },
      { from: 'staff', text: '您好，经核实为误判，限制已解除。给您带来不便，非常抱歉。', at: ago(19_900) },
    ],
  }
}
