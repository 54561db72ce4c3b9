import type { PictureFile } from '@/shell/drawing'
import type { QrCodeMatrix } from './qrCode'
import { fileSize, placeIn } from './sizes'

/** White around the code, in modules: readers need it. */
const quiet = 4

/** A code as a sharp picture: every module begins and ends on a whole pixel. */
export function qrPicture({ size, modules }: QrCodeMatrix): PictureFile {
  const across = size + 2 * quiet
  const side = across * Math.max(2, Math.floor(640 / across))
  const file = fileSize({ width: side, height: side })
  const scale = file.width / across
  const places = modules.flatMap((row, y) =>
    row.flatMap((isDark, x) =>
      isDark ? [placeIn(scale, { x: x + quiet, y: y + quiet, width: 1, height: 1 })] : [],
    ),
  )
  return { ...file, background: '#FFFFFF', boxes: { color: '#000000', places }, type: 'image/png' }
}
