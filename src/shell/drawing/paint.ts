export interface Size {
  width: number
  height: number
}
export interface Box extends Size {
  x: number
  y: number
}

/** What to draw, from the ground up. All measures are pixels of the new picture, but those of `from`. */
export interface Picture extends Size {
  /** Without it, what nothing is drawn on stays transparent. */
  background?: string
  photos?: {
    file: Blob
    /** The part of the photo to take; all of it when not given. */
    from?: Box
    /** Where it goes; everywhere when not given. */
    to?: Box
  }[]
  boxes?: { color: string; places: Box[] }
  /** Each place is the left end of the baseline. */
  text?: { words: string; size: number; color: string; places: { x: number; y: number }[] }
}

/** A picture to be made into a file. */
export interface PictureFile extends Picture {
  type: 'image/jpeg' | 'image/png'
  /** From 0 to 1, of a JPEG. */
  quality?: number
}

/** What can be asked for, here or in a worker. */
export const jobs = {
  async files(pictures: PictureFile[]): Promise<Blob[]> {
    const files = []
    for await (const { canvas, picture } of painted(pictures)) files.push(await toFile(canvas, picture))
    return files
  },

  /** Four bytes a pixel, row by row. */
  async pixels(picture: Picture): Promise<Uint8ClampedArray> {
    for await (const { pen } of painted([picture]))
      return pen.getImageData(0, 0, picture.width, picture.height).data
    throw new Error('Nothing was painted')
  },
}
export type Jobs = typeof jobs

/** Paints one picture after another. */
async function* painted<Wanted extends Picture>(pictures: Wanted[]) {
  const album = openAlbum()
  try {
    for (const picture of pictures) {
      const { canvas, pen } = newCanvas(picture)
      await paint(picture, pen, album.open)
      yield { picture, canvas, pen }
    }
  } finally {
    album.close()
  }
}

/**
 * Decoded, a large photo takes 200 MB. So no more than one is open at a time, and it stays open while the next picture
 * needs it again.
 */
function openAlbum() {
  let current: { file: Blob; photo: ImageBitmap } | undefined
  const close = () => {
    current?.photo.close()
    current = undefined
  }
  async function open(file: Blob) {
    if (current?.file === file) return current.photo
    close()
    current = { file, photo: await createImageBitmap(file) }
    return current.photo
  }
  return { open, close }
}

type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

function newCanvas({ width, height }: Size) {
  const canvas =
    typeof OffscreenCanvas === 'undefined'
      ? Object.assign(document.createElement('canvas'), { width, height })
      : new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d') as Pen | null
  if (!pen) throw new Error(`No canvas of ${width} × ${height}`)
  return { canvas, pen }
}

async function paint(picture: Picture, pen: Pen, open: (file: Blob) => Promise<ImageBitmap>) {
  const { width, height, background, photos = [], boxes, text } = picture
  const everywhere = { x: 0, y: 0, width, height }
  const fill = (color: string, place: Box) => {
    pen.fillStyle = color
    pen.fillRect(place.x, place.y, place.width, place.height)
  }

  if (background) fill(background, everywhere)
  pen.imageSmoothingQuality = 'high'
  for (const { file, from, to = everywhere } of photos) {
    const photo = await open(file)
    const part = from ?? { x: 0, y: 0, width: photo.width, height: photo.height }
    pen.drawImage(photo, part.x, part.y, part.width, part.height, to.x, to.y, to.width, to.height)
  }
  for (const place of boxes?.places ?? []) fill(boxes!.color, place)
  if (text) {
    pen.font = fontOf(text.size)
    pen.fillStyle = text.color
    for (const { x, y } of text.places) pen.fillText(text.words, x, y)
  }
}

export const fontOf = (size: number) => `${size}px sans-serif`

async function toFile(canvas: HTMLCanvasElement | OffscreenCanvas, { type, quality }: PictureFile) {
  if ('convertToBlob' in canvas) return canvas.convertToBlob({ type, quality })
  return new Promise<Blob>((resolve, reject) => {
    const take = (file: Blob | null) => (file ? resolve(file) : reject(new Error('The canvas gave no file')))
    canvas.toBlob(take, type, quality)
  })
}
