/*
 * Judges texts and media addresses by marked words. The public methods report the result as code
 * 2002 or 200 and do not refuse the call themselves.
 */
import { asText, type Call, type PublicMethods } from './service'

/** Texts with these words, and media with them in their address, are refused. */
export const isMarked = (text: string) => /违禁|赌博|blocked/i.test(text)

export const mediaRefusals: Record<string, string> = {
  image: '该图片不符合平台规则，请更换后重试',
  video: '该视频不符合平台规则，请更换后重试',
  audio: '该音频不符合平台规则，请更换后重试',
}

/**
 * Decodes first, since words in an address may be percent-encoded.
 */
export function isMarkedAddress(address: string) {
  try {
    return isMarked(decodeURIComponent(address))
  } catch {
    // A stray percent sign, as in "50%.png", makes decoding throw; the address is then tested as
    // it stands.
    return isMarked(address)
  }
}

const checkMedia =
  (kind: string) =>
  ({ body }: Call) =>
    isMarkedAddress(asText(body[`${kind}_url`])) ? { code: 2002, msg: mediaRefusals[kind] } : { code: 200 }

export const contentMethods: PublicMethods = {
  'Content.CheckText': ({ body }) =>
    isMarked(asText(body.text))
      ? { code: 2002, msg: '该内容不符合平台规则，请修改提示词后重试' }
      : { code: 200 },
  'Content.CheckImage': checkMedia('image'),
  'Content.CheckVideo': checkMedia('video'),
  'Content.CheckAudio': checkMedia('audio'),
}
