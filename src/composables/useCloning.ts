import { reactive } from 'vue'
import type { UploadOptions, UploadKind } from '@/utils/upload'
import type { ExplainedRefusal } from '@/utils/explainedRefusals'

export interface CloningSettings<Item> {
  consent: {
    type: 'face' | 'voice'
    /** Such as "声音复刻（音色克隆）". */
    purpose: string
    /** What the user reads after a no. */
    refusal: string
  }
  /** Asks for the user's list anew and looks for the new one; undefined while the list lacks it. */
  find(id: string): Promise<Item | undefined>
  /** The list holds it now. It is not called when the user has left the page. */
  choose(item: Item): void
  /** When it is still missing after ten looks. */
  late?: string
}

export interface Sample {
  /** Handle of the file. */
  path: string
  kind: UploadKind
  route?: UploadOptions['route']
  /** Makes the stored sample into an avatar or a voice and answers its id. */
  save(url: string): Promise<string>
  refusals?: readonly ExplainedRefusal[]
  /** For a failure without words. */
  failed?: string
}

/** The road from a sample to an avatar, a photo avatar or a voice of the user's own. */
export function useCloning<Item>(_settings: CloningSettings<Item>) {
  return reactive({
    stage: '' as '' | 'uploading' | 'saving',
    /** Of the upload. */
    percent: 0,
    /** Signed in and with the user's consent, runs the action: it opens the sheet. */
    begin(_action: () => void) {},
    /** The typed name, or the proposed one if the user takes it. Undefined: they want to type one. */
    nameOf: async (_typed: string, _proposed: string, _title: string): Promise<string | undefined> =>
      undefined,
    /**
     * Uploads and saves the sample. True: it is saved, and its sheet can be closed and emptied. False: it failed, which
     * the user has read, or was cancelled, or the user has left it to itself; then its end concerns no sheet any more.
     */
    clone: async (_sample: Sample): Promise<boolean> => false,
    /** Drops it, at any moment before it is saved. */
    cancel() {},
    /** "稍后回来查看": it goes on by itself, and the next one can begin. */
    leave() {},
  })
}
