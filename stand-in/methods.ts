import { accountMethods } from './account'
import { articleMethods } from './articles'
import { assetMethods } from './assets'
import { assistantMethods } from './assistant'
import { avatarMethods, publicAvatarMethods } from './avatars'
import { billMethods } from './bills'
import { certificateMethods } from './certificates'
import { channelMethods, publicChannelMethods } from './channels'
import { clipToolMethods } from './clipTools'
import { contentMethods } from './content'
import { danceMethods, danceTemplateMethods } from './dances'
import { dealerMethods, publicDealerMethods } from './dealer'
import { dubbingMethods } from './dubbing'
import { homeMethods } from './home'
import { imageMethods } from './images'
import { refundFailedJobs } from './jobs'
import { linkMethods } from './links'
import { musicMethods, publicMusicMethods } from './music'
import { noticeMethods, publicNoticeMethods } from './notices'
import { pageDesignMethods } from './pageDesign'
import { portraitMethods, portraitTemplateMethods } from './portraits'
import { proposalMethods } from './proposals'
import { packageMethods, purchaseMethods, settlePurchases } from './purchases'
import { referenceVideoMethods } from './referenceVideos'
import { publicRewardMethods, rewardMethods } from './rewards'
import { loginExpired, Refusal, refuse, type Call, type PublicMethods, type ServiceMethods } from './service'
import { sharedWorkMethods } from './sharedWorks'
import { phoneBindingMethods, signInMethods } from './signIn'
import type { Account } from './state'
import { publicSupportMethods, supportMethods } from './support'
import { talkingVideoMethods } from './talkingVideos'
import { templateGateMethods, templateMethods } from './templates'
import { tenantMethods } from './tenant'
import { textToolMethods } from './textTools'
import { publicToolboxMethods, toolboxMethods } from './toolbox'
import { toolMethods } from './tools'
import { publicTopicMethods, topicMethods } from './topics'
import { userCentreMethods } from './userCentre'
import { videoMethods } from './video'
import { publicVoiceMethods, voiceMethods } from './voices'
import { workMethods } from './works'

/** Anyone may call these. */
const open: PublicMethods = {
  ...signInMethods,
  ...contentMethods,
  ...articleMethods,
  ...tenantMethods,
  ...publicNoticeMethods,
  ...publicSupportMethods,
  ...templateMethods,
  ...homeMethods,
  ...toolMethods,
  ...publicToolboxMethods,
  ...textToolMethods,
  ...publicTopicMethods,
  ...pageDesignMethods,
  ...publicChannelMethods,
  ...portraitTemplateMethods,
  ...danceTemplateMethods,
  ...sharedWorkMethods,
  ...publicVoiceMethods,
  ...publicMusicMethods,
  ...packageMethods,
  ...publicAvatarMethods,
  ...publicDealerMethods,
  ...publicRewardMethods,
}
/** These need a login. */
const signedIn: ServiceMethods = {
  ...accountMethods,
  ...userCentreMethods,
  ...phoneBindingMethods,
  ...noticeMethods,
  ...supportMethods,
  ...videoMethods,
  ...referenceVideoMethods,
  ...clipToolMethods,
  ...imageMethods,
  ...channelMethods,
  ...portraitMethods,
  ...danceMethods,
  ...avatarMethods,
  ...talkingVideoMethods,
  ...certificateMethods,
  ...workMethods,
  ...linkMethods,
  ...musicMethods,
  ...assetMethods,
  ...templateGateMethods,
  ...proposalMethods,
  ...assistantMethods,
  ...toolboxMethods,
  ...topicMethods,
  ...voiceMethods,
  ...dubbingMethods,
  ...purchaseMethods,
  ...dealerMethods,
  ...billMethods,
  ...rewardMethods,
}

const byName = <Method>(methods: Record<string, Method>) =>
  new Map(Object.entries(methods).map(([name, method]) => [name.toLowerCase(), method]))
const openByName = byName(open)
const signedInByName = byName(signedIn)

/** Brings the account up to its present time. */
export function settleAccount(account: Account) {
  refundFailedJobs(account)
  settlePurchases(account)
}

/** Runs a method, whose name may come in any letter case, and answers its payload, events or refusal. */
export async function runMethod(name: string, call: Call): Promise<unknown> {
  const { account } = call
  if (account) settleAccount(account)
  try {
    const openMethod = openByName.get(name.toLowerCase())
    if (openMethod) return await openMethod(call)
    const method = signedInByName.get(name.toLowerCase())
    if (!method) return refuse(404, `非法请求：接口 ${name} 不存在`)
    return account ? await method({ ...call, account }) : loginExpired
  } catch (error) {
    if (error instanceof Refusal) return error
    throw error
  }
}
