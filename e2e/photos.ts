import type { Page } from '@playwright/test'

/** A JPEG with its left half red and its right half blue. */
export async function drawPhoto(page: Page, width: number, height: number): Promise<Buffer> {
  const text = await page.evaluate(
    ({ width, height }) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      const pen = canvas.getContext('2d')!
      pen.fillStyle = 'red'
      pen.fillRect(0, 0, width / 2, height)
      pen.fillStyle = 'blue'
      pen.fillRect(width / 2, 0, width / 2, height)
      return canvas.toDataURL('image/jpeg', 0.9).split(',')[1]!
    },
    { width, height },
  )
  return Buffer.from(text, 'base64')
}

/** Takes these files from the album into a picture tool that has none yet. */
export async function pickPhotos(page: Page, files: string[] | { name: string; buffer: Buffer }[]) {
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加图片' }).click()
  const chosen = files.map((file) => (typeof file === 'string' ? file : { ...file, mimeType: 'image/jpeg' }))
  await (await chooser).setFiles(chosen as string[])
}
