import { ApiError } from '@/service/http'
import { findRefusal, type NamedText } from '@/studio/checks'
import { leadToBlank } from '@/ui/form/leadTo'
import { uiKit } from '@/utils/uiKit'

/** Has the words of a film looked at before it is paid for: a single refused one costs the whole film. */
export async function checkWords(shots: string[][], others: NamedText[]) {
  const inShots = shots.flatMap((texts, place) =>
    texts.map((text): NamedText => [`第 ${place + 1} 个镜头`, text]),
  )
  const refusal = await findRefusal([...inShots, ...others], 'Hotcopy.Shots')
  if (refusal) throw new ApiError(refusal)
}

/** Why nothing can be ordered now. */
export function tellFault(fault: string) {
  uiKit.toast(fault)
  leadToBlank(fault)
}
