/*
 * Keeps the templates that users propose and takes them through a review that runs by the clock.
 * No state is stored: auditOf derives it on each read from reviewedAt and the text, so a proposal
 * becomes public or refused without a timer. Adopted ones go to the template library, which calls
 * rewardAuthor when somebody pays. All clients share one list, so readers must filter by client or
 * author.
 */
import { isMarked } from '../content'
import { movePoints } from '../points/ledger'
import { sample } from '../samples'
import { asNumber, asText, pageOf, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { newId, timeOf, type Account, type Client } from '../state'

/** A template that a user has proposed. After its review it stands in the library. */
interface Proposal {
  id: number
  author: Account
  /**
   * The moment from which the verdict shows, measured on the clock of the author's client.
   */
  reviewedAt: number
  title: string
  prompt: string
  category_id: number
  image_url: string
  video_url: string
  first_frame_url: string
  points_cost: number
  tags: string
  use_count: number
  total_income: number
}

/**
 * In milliseconds: a new or changed proposal waits 20 seconds.
 */
const reviewTime = 20_000
const proposals: Proposal[] = []

/** One in each state of the review. */
export function addProposals(author: Account) {
  // The first sample waits for another hour. The other two have reviewedAt equal to now, which
  // already counts as reviewed because auditOf compares with a strict "less than".
  const now = timeOf(author.client)
  const common = { author, first_frame_url: '', video_url: '', tags: '' }
  proposals.push(
    {
      ...common,
      id: newId(),
      reviewedAt: now + 3_600_000,
      title: '雨后的霓虹街',
      prompt: '雨后的城市街道，霓虹倒映在水面，电影质感',
      category_id: 6,
      image_url: sample('neon.webp'),
      points_cost: 5,
      use_count: 0,
      total_income: 0,
    },
    {
      ...common,
      id: newId(),
      reviewedAt: now,
      title: '围巾小猫过冬天',
      prompt: '戴围巾的小猫玩偶坐在雪地里，柔和晨光',
      category_id: 1,
      image_url: sample('cat-4.webp'),
      points_cost: 8,
      use_count: 132,
      total_income: 1056,
    },
    {
      ...common,
      id: newId(),
      reviewedAt: now,
      title: '海边的航船',
      prompt: '落日下的帆船（示例：违禁内容）',
      category_id: 4,
      image_url: '',
      video_url: sample('clip-sea.mp4'),
      points_cost: 0,
      use_count: 0,
      total_income: 0,
    },
  )
}

const isRefused = ({ title, prompt }: Proposal) => isMarked(title + prompt)

/** 0: waits for its review. 1: public. 2: refused. */
function auditOf(proposal: Proposal) {
  // Time is tested before content, so even a marked text shows as waiting until its review is due.
  if (timeOf(proposal.author.client) < proposal.reviewedAt) return { audit_status: 0, audit_text: '待审核' }
  if (isRefused(proposal)) return { audit_status: 2, audit_text: '未通过' }
  return { audit_status: 1, audit_text: '已采纳' }
}

/** The proposals that users of this client find in the library. */
export const adoptedProposals = (client: Client) =>
  proposals.filter((proposal) => proposal.author.client === client && auditOf(proposal).audit_status === 1)

/** What the author gets when another user pays for the template. */
export function rewardAuthor(id: number, points: number) {
  const proposal = proposals.find((candidate) => candidate.id === id)
  // Templates that belong to the platform also reach this point when they are paid for. They have
  // no author here, so nothing happens.
  if (!proposal) return
  proposal.total_income += points
  movePoints(proposal.author, points, { change_type: 'reward', remark: '模板贡献奖励' })
}

function readProposal({ body, now }: SignedInCall) {
  const [title, prompt] = [asText(body.title), asText(body.prompt)]
  const [image_url, video_url] = [asText(body.image_url), asText(body.video_url)]
  // Either medium is enough, but title and prompt are both required. Throwing here stops the
  // caller before it has changed the list.
  if (!title || !prompt) throw refuse(400, '请填写模板标题和提示词')
  if (!image_url && !video_url) throw refuse(400, '请上传视频或图片')
  return {
    reviewedAt: now + reviewTime,
    title,
    prompt,
    category_id: asNumber(body.category_id),
    image_url,
    video_url,
    first_frame_url: asText(body.first_frame_url),
    points_cost: asNumber(body.points_cost),
    tags: asText(body.tags),
  }
}

function findOwn({ account, body }: SignedInCall) {
  const own = proposals.find(({ id, author }) => author === account && id === asNumber(body.id))
  if (!own) throw refuse(404, '模板不存在')
  return own
}

export const proposalMethods: ServiceMethods = {
  'TemplateLevel.userUpload': (call) => {
    const id = newId()
    proposals.unshift({ ...readProposal(call), id, author: call.account, use_count: 0, total_income: 0 })
    return { id }
  },
  'TemplateLevel.userUpdate': (call) => {
    // Both arguments are evaluated before anything is copied, so invalid input leaves the proposal
    // untouched. A valid change sets a new reviewedAt and sends even a public template back to
    // waiting; its id, use_count and total_income stay.
    Object.assign(findOwn(call), readProposal(call))
    return {}
  },
  'TemplateLevel.userDelete': (call) => {
    // findOwn throws when there is no match, so indexOf cannot give -1 here, which would make
    // splice remove the last proposal.
    proposals.splice(proposals.indexOf(findOwn(call)), 1)
    return {}
  },
  'TemplateLevel.getMyTemplates': ({ account, body }) =>
    pageOf(
      proposals
        .filter(({ author }) => author === account)
        .map((proposal) => ({ ...proposal, ...auditOf(proposal), author: undefined })),
      body,
    ),
}
