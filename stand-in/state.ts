import { randomBytes, randomInt } from 'node:crypto'
import type { Support } from './account/support'
import type { DesignOrder } from './home/pageDesign'
import type { Avatar } from './humans/avatars'
import type { OwnVoice } from './humans/voices'
import type { GeoTask } from './marketing/geo'
import type { GroupTask } from './marketing/series'
import type { Order } from './orders'
import type { CommissionMovement } from './points/commissions'
import type { Movement } from './points/ledger'
import type { AppleCharge } from './points/paymentPage'
import type { Purchase } from './points/purchases'
import type { Rewards } from './points/rewards'
import type { Footage } from './studio/comic'
import type { DramaCharge } from './studio/dramaPoints'
import type { Job } from './studio/jobs'
import type { PlatformTask } from './studio/modelPlatform'

/** One phone or one test. It has a clock, orders and a record of its own, so that none disturbs another. */
export interface Client {
  name: string
  clock: { factor: number; shown: number; since: number }
  orders: Order[]
  requests: RequestNote[]
  /** Where its tenant differs from the one of the demonstration. */
  tenant: Record<string, unknown>
  design?: DesignOrder
  /** The code last sent to each phone number and e-mail address. */
  codes: Map<string, { code: string; expiresAt: number }>
  /** Redeem codes and member cards work once. */
  usedCodes: Set<string>
  /** What Apple has charged on this phone. */
  appleCharges: AppleCharge[]
  /** Milliseconds on its clock from a payment until the order is credited. */
  creditsAfter: number
}

export interface RequestNote {
  method: string
  http: string
  body: unknown
  at: string
  status: number
}

export interface Account {
  id: number
  client: Client
  phone: string
  email: string
  username: string
  password: string
  /** Of their WeChat; empty when none is bound. */
  openid: string
  appleId: string
  nickname: string
  avatar: string
  joinedAt: number
  /** Who earns a commission on what this one buys. */
  inviter?: Account
  /** Membership: 0 none, 1 month, 2 quarter, 3 year, 4 for life. */
  level: number
  /** On the clock of the client. */
  memberUntil: number
  /** Changed by `movePoints` alone, which notes the reason. */
  points: number
  ledger: Movement[]
  /** The newest first. */
  purchases: Purchase[]
  /** Changed by `moveCommission` alone. */
  commissions: CommissionMovement[]
  rewards: Rewards
  productions: number
  /** Why the account is restricted; empty when it is not. */
  banReason: string
  support: Support
  /** 1: the user has asked for its deletion. */
  delete_status: number
  delete_applied_at: string
  /** 0: works come without the visible mark. */
  watermark: number
  /** To the use of their face and voice. */
  consent?: { agreed: number; source: string; agreed_at: string }
  jobs: Job[]
  platformTasks: PlatformTask[]
  /** The newest first. */
  dramaCharges: DramaCharge[]
  assets: Asset[]
  /** People of their own who can speak in videos. */
  avatars: Avatar[]
  /** When the platform's avatars are ready for them, by id. */
  preparedAvatars: Record<number, number>
  /** Of their asset library, by name. */
  folders: string[]
  voices: OwnVoice[]
  /** Their own, for narrations. The newest first. */
  footage: Footage[]
  templates: Set<number>
  /** The newest first. */
  geoTasks: GeoTask[]
  groupTasks: GroupTask[]
}

export interface Asset {
  id: number
  file_url: string
  thumb_url: string
  file_type: string
  file_name: string
  file_ext: string
  file_size_text: string
  created_at: string
  folder: string
  /** 1: nobody may see it. */
  is_blocked?: number
}

const clients = new Map<string, Client>()
const accounts: Account[] = []
export const allAccounts: readonly Account[] = accounts
const sessions = new Map<string, Account>()
/** The app writes "850" before the id of a user. */
let lastId = 20_000

export const newId = () => ++lastId

export function clientNamed(name: string): Client {
  let client = clients.get(name)
  if (!client) {
    const now = Date.now()
    client = {
      name,
      clock: { factor: 1, shown: now, since: now },
      orders: [],
      requests: [],
      tenant: {},
      codes: new Map(),
      usedCodes: new Set(),
      appleCharges: [],
      creditsAfter: 800,
    }
    clients.set(name, client)
  }
  return client
}

export const timeOf = ({ clock }: Client) => clock.shown + (Date.now() - clock.since) * clock.factor

export function setSpeed(client: Client, factor: number) {
  client.clock = { factor, shown: timeOf(client), since: Date.now() }
}

/** Waits for `ms` on the client's clock. */
export const pause = (client: Client, ms: number) =>
  new Promise((resolve) => setTimeout(resolve, ms / client.clock.factor))

export function createAccount(client: Client, given: Partial<Account> = {}): Account {
  const id = newId()
  const account: Account = {
    id,
    client,
    phone: `139${randomInt(1e8).toString().padStart(8, '0')}`,
    email: '',
    username: '',
    password: '',
    openid: '',
    appleId: '',
    nickname: `用户${id}`,
    avatar: '/uploads/sample/girl.webp',
    joinedAt: timeOf(client),
    level: 0,
    memberUntil: Date.parse('2027-12-31T23:59:59'),
    points: 100,
    ledger: [],
    purchases: [],
    commissions: [],
    rewards: { claimed: [] },
    productions: 0,
    banReason: '',
    support: {
      complaints: [],
      appeal: { messages: [], readUntil: 0 },
      service: { messages: [], readUntil: 0 },
    },
    delete_status: 0,
    delete_applied_at: '',
    watermark: 1,
    jobs: [],
    platformTasks: [],
    dramaCharges: [],
    assets: [],
    avatars: [],
    preparedAvatars: {},
    folders: [],
    voices: [],
    footage: [],
    templates: new Set(),
    geoTasks: [],
    groupTasks: [],
    ...given,
  }
  // The ledger adds up to the points, so it begins with the first ones.
  if (account.points && !given.ledger) {
    const reason = { change_type: 'reward', model_display_name: '新人礼包' } as const
    account.ledger.push({ ...reason, id: newId(), at: timeOf(client), change_points: account.points })
  }
  accounts.push(account)
  return account
}

/** Two clients may use the same phone number and still have two accounts. Nobody is found by an empty value. */
export const accountWith = (client: Client, given: Partial<Account>) =>
  accounts.find((account) =>
    Object.entries({ client, ...given }).every(
      ([field, value]) => value && account[field as keyof Account] === value,
    ),
  )

export const accountWithId = (id: number) => accounts.find((account) => account.id === id)

export const latestAccount = (client: Client) =>
  accounts.filter((account) => account.client === client).at(-1)

export function openSession(account: Account) {
  const token = randomBytes(16).toString('hex')
  sessions.set(token, account)
  return token
}

export const accountOfToken = (token: string) => sessions.get(token)
export const closeSession = (token: string) => sessions.delete(token)
