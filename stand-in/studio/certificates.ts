/*
 * Draws certificate photos in place of editing the one sent: a simple bust in the size or
 * background colour that was asked for. Each method first checks its own option, then a shared
 * step checks that a picture came, charges the account, draws, stores the PNG and answers its
 * address. The drawing is a function of the pixel's position, so it needs no canvas.
 */
import { randomBytes } from 'node:crypto'
import { keepUpload } from '../files'
import { type Colour, drawPng } from '../png'
import { charge } from '../points/ledger'
import { prices } from '../points/prices'
import { asText, refuse, type ServiceMethods, type SignedInCall } from '../service'

/** Width and height in pixels. */
const sizes: Record<string, [number, number]> = {
  one_inch: [295, 413],
  two_inch: [413, 579],
  small_one_inch: [260, 378],
  small_two_inch: [413, 531],
  large_one_inch: [390, 567],
  large_two_inch: [413, 626],
  mandarin_test: [390, 567],
  resume_one_inch: [295, 413],
  social_security: [358, 441],
  driver_license: [413, 626],
  id_card: [358, 441],
  university_enrollment: [295, 413],
}

/** Three by five points each, from the top left. */
const letters: Record<string, string> = {
  0: '111101101101111',
  1: '010110010010111',
  2: '111001111100111',
  3: '111001111001111',
  4: '101101111001001',
  5: '111100111001111',
  6: '111100111101111',
  7: '111001001001001',
  8: '111101111101111',
  9: '111101111001111',
  x: '000101010101000',
}
/**
 * Side in pixels of one point of a letter.
 */
const point = 7

function isLetter(text: string, x: number, y: number) {
  // Leaves a margin of two points, 14 pixels, at the left and the top. Each character takes four
  // columns, three for its points and one as a gap: x = 49 gives column 5, the middle of the
  // second character.
  const [column, row] = [Math.floor(x / point) - 2, Math.floor(y / point) - 2]
  // Left of the text or past its end no character is found, so there is no letter and the answer
  // is false.
  const letter = letters[text[Math.floor(column / 4)] ?? '']
  return column >= 0 && row >= 0 && row < 5 && column % 4 < 3 && letter?.[row * 3 + (column % 4)] === '1'
}

const skin: Colour = [240, 200, 170]
const suit: Colour = [50, 62, 88]

/** A bust of the asked size before the asked colour. Its size is written on it, so that a wrong request is seen. */
function drawPortrait([width, height]: [number, number], ground: Colour) {
  // The radius is a share of both width and height, so the circle stretches with the format. At
  // 295x413, a radius of 0.2 reaches 59 pixels sideways and about 83 up and down.
  const isWithin = (x: number, y: number, top: number, radius: number) =>
    Math.hypot((x / width - 0.5) / radius, (y / height - top) / radius) < 1
  return drawPng(width, height, (x, y) => {
    // The first match wins: the text lies over the face, and the face over the suit, whose ellipse
    // is centred on the bottom edge.
    if (isLetter(`${width}x${height}`, x, y)) return [30, 41, 59]
    if (isWithin(x, y, 0.42, 0.2)) return skin
    return isWithin(x, y, 1, 0.4) ? suit : ground
  })
}

/**
 * The photo comes as a function so that nothing is drawn for a request without a picture. The sent
 * image only has to be present; its content isn't read here.
 */
function makePhoto({ account, body, site }: SignedInCall, cost: number, photo: () => Buffer) {
  if (!asText(body.image)) return refuse(400, '请上传照片')
  charge(account, cost, { project_code: 'certificate_photo', model_display_name: '证件照' })
  // The random folder keeps one photo from overwriting another. The same path serves for storing
  // and, behind the site, for the answer.
  const path = `/uploads/${randomBytes(6).toString('hex')}/certificate.png`
  keepUpload(path, photo())
  return { result_url: site + path, remaining: account.points }
}

const { crop, change_bg } = prices.certificate_photo!

/** These answer at once, and no list of works shows what they make. */
export const certificateMethods: ServiceMethods = {
  'CertificatePhoto.CropToSize': (call) => {
    const size = sizes[asText(call.body.size_type)]
    if (!size) return refuse(400, '不支持该尺寸')
    // Every size costs what is listed for one inch.
    return makePhoto(call, crop!.one_inch!, () => drawPortrait(size, [226, 232, 240]))
  },
  'CertificatePhoto.ChangeBackground': (call) => {
    // Takes six hex digits after a "#", in either case: "#438EDB" becomes 67, 142, 219. Anything
    // else leaves hex undefined.
    const [, hex] = /^#([\dA-F]{6})$/i.exec(asText(call.body.background_color)) ?? []
    if (!hex) return refuse(400, '不支持该背景色')
    const colour: Colour = [...Buffer.from(hex, 'hex')] as Colour
    return makePhoto(call, change_bg!.default!, () => drawPortrait(sizes.two_inch!, colour))
  },
}
