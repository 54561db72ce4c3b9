import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { APP_LOGO, folder } from './settings'

interface Look {
  /** Of the picture's shorter side. */
  share: number
  isClear?: boolean
  isRound?: boolean
  /** Of a new picture. The others keep theirs. */
  size?: number
}
/** How the logo stands in the projects' pictures. */
const looks: [name: RegExp, look: Look][] = [
  [/AppIcon.*\.png$|ic_launcher\.png$/, { share: 1 }],
  [/ic_launcher_round\.png$/, { share: 1, isRound: true }],
  // Phones cut a shape of their own out of the middle two thirds.
  [/ic_launcher_foreground\.png$/, { share: 2 / 3, isClear: true }],
  // The whole logo within a circle of two thirds.
  [/start\.png$/, { share: 0.45, isClear: true, size: 1152 }],
  [/splash.*\.png$/, { share: 1 / 4 }],
]

async function drawLogo(path: string, { share, isClear, isRound, size }: Look) {
  const { width, height } = size ? { width: size, height: size } : await sharp(path).metadata()
  const side = Math.round(Math.min(width, height) * share)
  const logo = await sharp(APP_LOGO).resize(side, side).png().toBuffer()
  const background = isClear ? '#ffffff00' : '#ffffff'
  const drawn = await sharp({ create: { width, height, channels: 4, background } })
    .composite([{ input: logo }])
    .png()
    .toBuffer()
  const circle = `<svg width="${width}" height="${height}"><circle cx="50%" cy="50%" r="50%"/></svg>`
  if (isRound)
    await sharp(drawn)
      .composite([{ input: Buffer.from(circle), blend: 'dest-in' }])
      .toFile(path)
  // Apple takes no icon that could be seen through.
  else if (isClear) await sharp(drawn).toFile(path)
  else await sharp(drawn).removeAlpha().toFile(path)
}

export async function drawPictures() {
  const files = ['ios/App/App/Assets.xcassets', 'android/app/src/main/res'].flatMap((place) =>
    readdirSync(join(folder, place), { recursive: true, encoding: 'utf8' }).map((file) =>
      join(folder, place, file),
    ),
  )
  await Promise.all(
    files.map((file) => {
      const [, look] = looks.find(([name]) => name.test(file)) ?? []
      return look && drawLogo(file, look)
    }),
  )
}
