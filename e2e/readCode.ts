import type { Page } from '@playwright/test'
import decodeQR from 'qr/decode.js'

/** Reads the code on a saved picture like a camera. The page lends its eyes: it can open any format. */
export async function readCode(page: Page, picture: Buffer) {
  const url = `data:image/png;base64,${picture.toString('base64')}`
  const { width, height, pixels } = await page.evaluate(async (address) => {
    const photo = await createImageBitmap(await (await fetch(address)).blob())
    const { width, height } = photo
    const pen = new OffscreenCanvas(width, height).getContext('2d')!
    pen.drawImage(photo, 0, 0)
    const file = new Blob([pen.getImageData(0, 0, width, height).data])
    const text = await new Promise<string>((resolve) => {
      const reader = new FileReader()
      reader.onload = () => resolve(String(reader.result).split(',')[1]!)
      reader.readAsDataURL(file)
    })
    return { width, height, pixels: text }
  }, url)
  const text = decodeQR({ width, height, data: Buffer.from(pixels, 'base64') }, { timeLimit: 20_000 })
  return { width, height, text }
}
