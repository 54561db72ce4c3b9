import qrcode from 'qrcode-generator'
import { keepUpload } from '../files'
import { drawPng } from '../png'

const black = [0, 0, 0] as [number, number, number]
const white = [255, 255, 255] as [number, number, number]
/** Points of one module of the code, and modules of white around it. */
const [size, margin] = [10, 2]

/** A picture that leads whoever scans it to `link`; resolves to its path. */
export function drawCode(name: string, link: string): string {
  const code = qrcode(0, 'M')
  code.addData(link)
  code.make()
  const modules = code.getModuleCount()
  const isDark = (place: number) => (line: number) =>
    [place, line].every((index) => index >= 0 && index < modules) && code.isDark(line, place)
  const width = (modules + 2 * margin) * size
  const picture = drawPng(width, width, (x, y) =>
    isDark(Math.floor(x / size) - margin)(Math.floor(y / size) - margin) ? black : white,
  )
  const path = `/uploads/invitations/${name}.png`
  keepUpload(path, picture)
  return path
}
