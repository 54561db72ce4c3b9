/** A picture or a video that shows what a tool does. */
export interface Example {
  src: string
  /** Of a video; a still of it when there is none. */
  poster?: string
  label?: string
  /** Shows what the tool has made. */
  isResult?: boolean
}
