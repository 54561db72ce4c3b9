/*
 * Draws one picture of a series as an SVG: a photo of a woman, the reference in a corner, the
 * place in the series and a caption. stagePicture makes up a random address and returns it at
 * once, while draw and keepUpload go on behind it, so the file may not be there yet when the
 * address is.
 */
import { randomBytes } from 'node:crypto'
import { keepUpload, mediaAt, pathOf, typeOf } from '../files'
import { sample } from '../samples'
import { asNumber, asText } from '../service'

type Order = Record<string, unknown>

const women = ['daily', 'lake', 'office', 'room', 'shop', 'studio']
/**
 * Stages count from 0, so this number stays free for the cover as long as a series has at most 99
 * stages.
 */
export const coverPlace = 99

const sizes: Record<string, [width: number, height: number]> = {
  '9:16': [720, 1280],
  '3:4': [768, 1024],
  '1:1': [900, 900],
  '4:3': [1024, 768],
  '16:9': [1280, 720],
}

/**
 * Puts the bytes into the SVG itself, because a browser loads no outside files for an SVG shown as
 * an image. Without bytes the result is falsy, and draw leaves the reference out.
 */
async function embed(path: string) {
  const bytes = await mediaAt(path)
  return bytes && `data:${typeOf(path)};base64,${bytes.toString('base64')}`
}

const codes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }
const text = (words: string, x: number, y: number, size: number) =>
  `<text x="${x}" y="${y}" font-size="${size}" text-anchor="middle" fill="#fff" stroke="#0006" stroke-width="${size / 8}" paint-order="stroke" font-weight="600">${words.replace(/[&<>]/g, (sign) => codes[sign]!)}</text>`

async function draw(order: Order, own: string) {
  const [width, height] = sizes[asText(order.aspect_ratio)] ?? sizes['3:4']!
  const reference = Array.isArray(order.images) && asText(order.images[0])
  // The same reference gives the same woman, and none gives just anyone.
  const looks = reference ? pathOf(reference) : own
  const woman = women[[...looks].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % women.length]!
  const photo = await embed(sample(`presenter-${woman}.webp`))
  const shown = reference && (await embed(pathOf(reference)))

  const [place, total] = [asNumber(order.batch_index), asNumber(order.total_count, 1)]
  const isCover = place === coverPlace
  // Falls from 1 at the first stage to 0 at the last: place 2 with a total of 5 gives 1 - 2/4 =
  // 0.5, so a slim_process picture becomes 1.175 times as wide. The lower bound avoids a division
  // by 0 for a single stage.
  const left = isCover ? 0 : 1 - place / Math.max(1, total - 1)
  const wider = order.project === 'slim_process' ? 1 + left * 0.35 : 1
  const name = isCover ? '变美日记' : (/当前阶段：([^。]+)/.exec(asText(order.prompt))?.[1] ?? '')
  const middle = width / 2
  const side = Math.min(width, height) / 4
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="sans-serif">
<image href="${photo}" width="${width}" height="${height}" preserveAspectRatio="xMidYMid slice" transform="translate(${middle * (1 - wider)} 0) scale(${wider} 1)"/>
<rect width="${width}" height="${height}" fill="#5b4630" opacity="${(left * 0.35).toFixed(2)}"/>
${shown ? `<image href="${shown}" x="24" y="24" width="${side}" height="${side}"/>${text('参考', 24 + side / 2, 60 + side, 26)}` : ''}
${text(isCover ? '封面' : `${place + 1}/${total}`, width - 80, 80, 48)}
${isCover ? text(name, middle, height * 0.3, width / 8) : text(name.slice(0, 16), middle, height - 60, width / 16)}
</svg>`
}

/** Tells where the picture of a stage will lie. It is drawn while its job runs. */
export function stagePicture(order: Order) {
  const url = `/uploads/${randomBytes(6).toString('hex')}/stage.svg`
  void draw(order, url).then((picture) => keepUpload(url, Buffer.from(picture)))
  return url
}
