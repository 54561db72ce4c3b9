import type { Drama, Script } from './drama'

/** A script of this visit that gave way to another one, with all that was made for it. */
export interface ScriptVersion extends Pick<Drama, 'people' | 'shots'> {
  title: string
  time: string
  script: Script
}
