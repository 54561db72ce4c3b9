/*
 * Merges the methods of the areas into two tables, one open to anyone and one that needs a login,
 * and runs requests against them by name. runMethod is the way in: it first brings a known account
 * up to date, then looks for the name among the open methods, then among the others. Refusals,
 * returned or thrown by a method, come back as ordinary answers, and other errors go on to the
 * caller. Within a table a later spread replaces an earlier method of the same name.
 */
import { accountMethods } from './account/account'
import { articleMethods } from './account/articles'
import { noticeMethods, publicNoticeMethods } from './account/notices'
import { phoneBindingMethods, signInMethods } from './account/signIn'
import { publicSupportMethods, supportMethods } from './account/support'
import { userCentreMethods } from './account/userCentre'
import { assistantMethods } from './assistant'
import { contentMethods } from './content'
import { caseMethods } from './home/cases'
import { homeMethods } from './home/home'
import { pageDesignMethods } from './home/pageDesign'
import { proposalMethods } from './home/proposals'
import { templateGateMethods, templateMethods } from './home/templates'
import { avatarMethods, publicAvatarMethods } from './humans/avatars'
import { danceMethods, danceTemplateMethods } from './humans/dances'
import { dubbingMethods } from './humans/dubbing'
import { talkingVideoMethods } from './humans/talkingVideos'
import { publicVoiceMethods, voiceMethods } from './humans/voices'
import { copyTextMethods } from './marketing/copyTexts'
import { fashionCatalogueMethods, fashionVideoMethods } from './marketing/fashionVideos'
import { followedTaskMethods } from './marketing/followedTasks'
import { geoMethods } from './marketing/geo'
import { productMethods } from './marketing/products'
import { completeSeries, seriesMethods } from './marketing/series'
import { billMethods } from './points/bills'
import { dealerMethods, publicDealerMethods } from './points/dealer'
import { runAs } from './points/paidMethods'
import { creditPurchases, packageMethods, purchaseMethods } from './points/purchases'
import { publicRewardMethods, rewardMethods } from './points/rewards'
import { loginExpired, Refusal, refuse, type Call, type PublicMethods, type ServiceMethods } from './service'
import type { Account } from './state'
import { certificateMethods } from './studio/certificates'
import { channelMethods, publicChannelMethods } from './studio/channels'
import { clipToolMethods } from './studio/clipTools'
import { imageMethods } from './studio/images'
import { comicMethods, publicComicMethods } from './studio/comic'
import { dramaClipMethods } from './studio/dramaClips'
import { dramaPointMethods, refundClips } from './studio/dramaPoints'
import { dramaMethods } from './studio/dramas'
import { filmMethods, refundFilms } from './studio/films'
import { refundFailedJobs } from './studio/jobs'
import { linkMethods } from './studio/links'
import { modelPlatformMethods } from './studio/modelPlatform'
import { musicMethods, publicMusicMethods } from './studio/music'
import { portraitMethods, portraitTemplateMethods } from './studio/portraits'
import { referenceVideoMethods } from './studio/referenceVideos'
import { publicUpstreamMethods, upstreamMethods } from './studio/upstream'
import { storyMethods } from './studio/stories'
import { storyToolMethods } from './studio/storyTools'
import { videoMethods } from './studio/video'
import { tenantMethods, tenantPriceMethods } from './tenant'
import { textToolMethods } from './tools/textTools'
import { publicToolboxMethods, toolboxMethods } from './tools/toolbox'
import { toolMethods } from './tools/tools'
import { publicTopicMethods, topicMethods } from './tools/topics'
import { assetMethods } from './works/assets'
import { sharedWorkMethods } from './works/sharedWorks'
import { workMethods } from './works/works'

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
  ...caseMethods,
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
  ...publicUpstreamMethods,
  ...publicComicMethods,
  ...fashionCatalogueMethods,
}
/** These need a login. */
const signedIn: ServiceMethods = {
  ...accountMethods,
  ...tenantPriceMethods,
  ...userCentreMethods,
  ...phoneBindingMethods,
  ...noticeMethods,
  ...supportMethods,
  ...videoMethods,
  ...storyMethods,
  ...storyToolMethods,
  ...referenceVideoMethods,
  ...clipToolMethods,
  ...filmMethods,
  ...dramaMethods,
  ...comicMethods,
  ...dramaPointMethods,
  ...dramaClipMethods,
  ...modelPlatformMethods,
  ...upstreamMethods,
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
  ...copyTextMethods,
  ...geoMethods,
  ...productMethods,
  ...fashionVideoMethods,
  ...seriesMethods,
  ...followedTaskMethods,
}

/**
 * Together with the lower case in runMethod this makes the lookup ignore letter case, so two names
 * that differ only in case become one entry, the later one. A Map, unlike a plain object, finds
 * nothing for inherited names such as 'constructor'.
 */
const byName = <Method>(methods: Record<string, Method>) =>
  new Map(Object.entries(methods).map(([name, method]) => [name.toLowerCase(), method]))
const openByName = byName(open)
/**
 * Asked second, so a name that also stands in the open table would run without a login and without
 * runAs.
 */
const signedInByName = byName(signedIn)

/** Brings the account up to its present time. */
export function bringUpToDate(account: Account) {
  // The refunds come before completeSeries, which charges for the pictures that it orders, so
  // points that come back can pay for them.
  refundFailedJobs(account)
  refundFilms(account)
  refundClips(account)
  // Takes away each series that has been silent for more than ten minutes. As this happens before
  // the method runs, a late groupTaskMark finds its group gone and gets a 404.
  completeSeries(account)
  creditPurchases(account)
}

/** Runs a method, whose name may come in any letter case, and answers its payload, events or refusal. */
export async function runMethod(name: string, call: Call): Promise<unknown> {
  const { account } = call
  // Stands outside the try, so an error here, even a Refusal, is thrown instead of answered. A
  // guest has no account and skips it.
  if (account) bringUpToDate(account)
  try {
    const openMethod = openByName.get(name.toLowerCase())
    // The await matters: without it a promise that rejects would pass by the catch below, and its
    // Refusal would not become an answer.
    if (openMethod) return await openMethod(call)
    const method = signedInByName.get(name.toLowerCase())
    // Unknown names are refused before the login is looked at, so a guest gets the 404 for them
    // and not loginExpired.
    if (!method) return refuse(404, `本地服务没有接口“${name}”：stand-in/methods.ts`)
    // The copy of the call carries an account that is surely there, as signed-in methods expect.
    // runAs gets the name as the caller wrote it, not in lower case.
    return account ? await runAs(name, () => method({ ...call, account })) : loginExpired
  } catch (error) {
    // Helpers such as findTask throw their refusal from inside a method; here it becomes the same
    // kind of answer as a returned one.
    if (error instanceof Refusal) return error
    throw error
  }
}
