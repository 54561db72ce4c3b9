import { AsyncLocalStorage } from 'node:async_hooks'
import { refuse } from '../service'

/**
 * All methods that take points. The client's pages order them in one way, so that nobody pays twice; the test beside this
 * file finds whoever doesn't.
 */
export const paidMethods = [
  'AIAssistant.chat',
  'AIAssistant.ChatStream',
  'AIAssistant.SpeakStream',
  'AiComic.Create',
  'AiDrama.deductPoints',
  'AiPhoto.Generate',
  'AiPhoto.TrainModel',
  'CertificatePhoto.ChangeBackground',
  'CertificatePhoto.CropToSize',
  'Copywriting.Generate',
  'DigitalHuman.audioToVideo',
  'DigitalHuman.SubmitAnimateAnyone',
  'DigitalHuman.submitLivePortrait',
  'DigitalHuman.submitProVproMerge',
  'DigitalHuman.submitProXproImageHuman',
  'DigitalHuman.submitVideoRetalk',
  'Generate.CreateHotcopyShotFilm',
  'Generate.CreateWorkDraft',
  'Generate.extractVideoText',
  'Generate.GenerateVideoPrompt',
  'Generate.ParseShortVideo',
  'Generate.removeImageSubtitle',
  'Generate.removeSubtitle',
  'Generate.removeWatermark',
  'Generate.ReplanWorkDraft',
  'Generate.RetryHotcopyShot',
  'Generate.SubmitHotcopy',
  'Generate.SubmitWorkDraft',
  'Generate/generateSora',
  'Generate/genImage',
  'Generate/genText',
  'GEO.SubmitTask',
  'Handhold.Generate',
  'ImageGenerate/create',
  'Imitate.Generate',
  'MarketingMaster.RetryTask',
  'MarketingMaster.SubmitTask',
  'MinimaxVideo.Create',
  'Music.create',
  'Pixverse.Create',
  'PromptTemplate.GetPublicList',
  'Template.generate',
  'TemplateLevel.checkUse',
  'Tenant.DeepseekChat',
  'Tenant.productNoteGenerate',
  'ToolboxBilling.Charge',
  'Tryon.Generate',
  'Upstream.Submit',
  'Video.Create',
  'VideoEdit.CreateTask',
  'VideoSales.Generate',
]
const names = new Set(paidMethods.map((name) => name.toLowerCase()))

const running = new AsyncLocalStorage<string>()
/** Runs a method, or the events of its stream. */
export const runAs = <Result>(method: string, run: () => Result) => running.run(method, run)

/** What the service does by itself, such as completing a series, belongs to no method. */
export function checkPaidMethod() {
  const method = running.getStore()
  if (method && !names.has(method.toLowerCase()))
    throw refuse(500, `${method} takes points: add it to stand-in/points/paidMethods.ts`)
}
