import type { Page } from '@playwright/test'
import { chooseFiles } from './steps'

/** A JPEG with its left half red and its right half blue. */
export async function drawPhoto(page: Page, width: number, height: number, quality = 0.9): Promise<Buffer> {
  const text = await page.evaluate(
    ({ width, height, quality }) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      const pen = canvas.getContext('2d')!
      pen.fillStyle = 'red'
      pen.fillRect(0, 0, width / 2, height)
      pen.fillStyle = 'blue'
      pen.fillRect(width / 2, 0, width / 2, height)
      return canvas.toDataURL('image/jpeg', quality).split(',')[1]!
    },
    { width, height, quality },
  )
  return Buffer.from(text, 'base64')
}

/** Takes these files from the album into a picture tool that has none yet. */
export const pickPhotos = (page: Page, files: { name: string; buffer: Buffer }[]) =>
  chooseFiles(
    page.getByRole('button', { name: '添加图片' }),
    files.map((file) => ({ ...file, mimeType: 'image/jpeg' })),
  )
