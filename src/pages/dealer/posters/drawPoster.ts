import { download } from '@/media/download/saveMedia'
import { device } from '@/shell/device'
import { handleOf } from '@/shell/files'

/** Whom the poster invites for, and to what. */
export interface Invitation {
  nickname: string
  /** Name of the tenant. */
  tenant: string
}

/** The pictures of a poster; one that could not be loaded is left out. */
export type PosterPictures = Partial<Record<'avatar' | 'code' | 'logo', HTMLImageElement>> & {
  background: HTMLImageElement
}

const patience = 15_000

/**
 * A picture as a file of our own: one of another host would close the canvas for reading. Resolves to nothing when it
 * does not come in time.
 */
export async function loadPicture(url: string, leaving: AbortSignal): Promise<HTMLImageElement | undefined> {
  if (!url) return undefined
  const loading = new AbortController()
  const stop = () => loading.abort()
  const timer = setTimeout(stop, patience)
  leaving.addEventListener('abort', stop)
  // Hosts may forbid reading to a mere view of the picture, and the browser has kept that answer.
  const anew = `${url}${url.includes('?') ? '&' : '?'}t=${Date.now()}`
  try {
    const picture = new Image()
    picture.src = await download(url, loading.signal).catch(() => download(anew, loading.signal))
    await picture.decode()
    return picture
  } catch (error) {
    console.warn('[海报] 图片加载失败', url, error)
    return undefined
  } finally {
    clearTimeout(timer)
  }
}

const font = (size: number, weight = '') => `${weight} ${size}px sans-serif`.trim()
const widest = 2160

/**
 * Draws the poster at the size of its file and resolves to the handle of that file. All measures are those of the
 * phone's screen.
 */
export async function drawPoster(pictures: PosterPictures, invitation: Invitation): Promise<string> {
  const { background, avatar, code, logo } = pictures
  const { nickname, tenant } = invitation
  // On a smaller phone the words would reach under the code.
  const width = Math.max(device.info().windowWidth, 375)
  const height = (background.naturalHeight * width) / background.naturalWidth
  const scale = Math.min(window.devicePixelRatio || 2, widest / width)

  const canvas = document.createElement('canvas')
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  const context = canvas.getContext('2d')!
  context.scale(canvas.width / width, canvas.height / height)
  /** Whole, in the middle of a square. */
  const draw = (picture: HTMLImageElement | undefined, x: number, y: number, size: number) => {
    if (!picture) return
    const { naturalWidth, naturalHeight } = picture
    const share = size / Math.max(naturalWidth, naturalHeight)
    const [wide, high] = [naturalWidth * share, naturalHeight * share]
    context.drawImage(picture, x + (size - wide) / 2, y + (size - high) / 2, wide, high)
  }
  const write = (text: string, x: number, y: number, look: string, colour: string) => {
    context.font = look
    context.fillStyle = colour
    context.fillText(text, x, y)
  }

  context.drawImage(background, 0, 0, width, height)
  context.textBaseline = 'middle'

  context.font = font(18)
  const start = (width - 33 - context.measureText(tenant).width) / 2
  draw(logo, start, 17.5, 25)
  write(tenant, start + 33, 30, font(18), '#fff')

  context.fillStyle = '#fff'
  roundedRectangle(context, 6, height - 130, width - 24, 120, 10)
  context.fill()

  context.save()
  context.beginPath()
  context.arc(48.5, height - 88, 30, 0, 2 * Math.PI)
  context.clip()
  draw(avatar, 18.5, height - 118, 60)
  context.restore()

  context.font = font(20)
  const name = shorten(nickname, (text) => context.measureText(text).width <= 120)
  write(name, 84.5, height - 98, font(20), '#1E293B')
  context.font = font(14)
  const words = shorten(`邀请您加入${tenant}`, (text) => context.measureText(text).width <= width - 230)
  write(words, 84.5, height - 73, font(14), '#878787')
  context.textBaseline = 'top'
  write('扫码立即加入', 18.5, height - 43, font(20, 'bold'), '#000')
  draw(code, width - 138, height - 120, 100)

  const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  if (!file) throw new Error('The canvas gave no picture')
  return handleOf(new File([file], 'poster.png', { type: file.type }))
}

function roundedRectangle(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
) {
  const [right, bottom] = [x + width, y + height]
  context.beginPath()
  context.moveTo(x + radius, y)
  context.arcTo(right, y, right, bottom, radius)
  context.arcTo(right, bottom, x, bottom, radius)
  context.arcTo(x, bottom, x, y, radius)
  context.arcTo(x, y, right, y, radius)
}

/** Takes characters off the end until the rest fits together with "...". */
function shorten(text: string, fits: (text: string) => boolean): string {
  if (fits(text)) return text
  const characters = [...text]
  while (characters.length && !fits(`${characters.join('')}...`)) characters.pop()
  return `${characters.join('')}...`
}
