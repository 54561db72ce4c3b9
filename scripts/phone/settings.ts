/*
 * Reads the phone app's settings when it is first imported, and checks them only when asked. The
 * exported values fall back to defaults, so an import never stops over a missing setting;
 * `checkSettings` goes back to the raw `settings` and rejects at the first one that breaks its
 * rule. Await it before anything is made from the values.
 */
import sharp from 'sharp'
import { loadEnv } from 'vite'
import packageJson from '../../package.json' with { type: 'json' }

export const folder = process.env.PHONE_FOLDER ?? 'dist'
const settings = loadEnv('phone', '.', ['APP_', 'APPLE_', 'VITE_'])
/**
 * These defaults don't hide a gap from `checkSettings`, which looks into `settings` itself.
 */
export const {
  APP_ID = '',
  APP_LOGO = '',
  APPLE_TEAM = '',
  VITE_APP_NAME = '',
  VITE_APP_BUILD = '458',
} = settings
export const { version } = packageJson

/** Android's code lies in folders that are named by `APP_ID`, where these may not stand. */
const javaWords =
  'abstract|assert|boolean|break|byte|case|catch|char|class|const|continue|default|do|double|else|enum|extends|' +
  'false|final|finally|float|for|goto|if|implements|import|instanceof|int|interface|long|native|new|null|package|' +
  'private|protected|public|return|short|static|strictfp|super|switch|synchronized|this|throw|throws|transient|' +
  'true|try|void|volatile|while'

/** Some end up in native code, where a wrong letter would stop the build or change its meaning. */
const rules: [name: string, rule: RegExp, looksLike: string][] = [
  ['VITE_SITE_ROOT', /^https:\/\/[^\s/]+\S*$/i, 'the address of the service, with https://'],
  ['VITE_APP_NAME', /\S/, 'the name below its icon'],
  // Apple takes no underscore, Android no hyphen.
  ['APP_ID', /^[a-z][a-z\d]*(\.[a-z][a-z\d]*)+$/i, 'words of letters and digits, such as com.example.create'],
  ['APP_ID', new RegExp(`^(?!.*\\b(${javaWords})\\b)`), 'without a word of the language Java, such as "new"'],
  ['APP_LOGO', /\.png$/i, 'a square PNG of 1024 pixels'],
  ['APPLE_TEAM', /^([A-Z0-9]{10})?$/, 'the ten letters and digits by which Apple knows you'],
  ['VITE_WECHAT_APP_ID', /^(wx[\da-f]{16})?$/, 'wx and 16 letters and digits, from WeChat’s open platform'],
  ['VITE_APP_BUILD', /^([1-9]\d{0,8})?$/, 'a number from 1'],
]

export async function checkSettings() {
  // An unset name is tested as '', so a setting is optional just where its rule accepts that. The
  // order counts for `APP_ID`: com.new.shop passes the first rule, then fails the second for
  // "new".
  for (const [name, rule, looksLike] of rules)
    if (!rule.test(settings[name] ?? ''))
      throw new Error(`The app needs ${name}: ${looksLike}. docs/phone-apps.md tells about the settings.`)
  if (!settings.VITE_WECHAT_APP_ID)
    console.warn('VITE_WECHAT_APP_ID is missing: on Android, the app takes no money.')
  // A file that can't be read becomes undefined here, so that the error below can name the path.
  const logo = await sharp(APP_LOGO)
    .metadata()
    .catch(() => undefined)
  if (!logo) throw new Error(`APP_LOGO names no picture: ${APP_LOGO}`)
  if (logo.width !== logo.height || logo.width < 1024)
    throw new Error(`APP_LOGO has ${logo.width} × ${logo.height} pixels. The stores need 1024 × 1024.`)
}
