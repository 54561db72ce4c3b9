import { prepareDemonstration } from './demonstration'
import { startService } from './server'
import type { ViteDevServer } from 'vite'

const wanted = process.env.PORT
let vite: ViteDevServer | undefined
const fallback = process.argv.includes('--dev')
  ? (...[request, response]: Parameters<ViteDevServer['middlewares']>) => vite?.middlewares(request, response)
  : undefined

/** Starts on the wanted port, or on the first free one from 5180 when none was asked for. */
async function start(port: number): ReturnType<typeof startService> {
  try {
    return await startService({ port, fallback })
  } catch (error) {
    if (wanted || (error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    return start(port + 1)
  }
}

const { url, server } = await start(Number(wanted ?? 5180))
if (fallback) {
  const { createServer } = await import('vite')
  vite = await createServer({ server: { middlewareMode: true, hmr: { server } }, appType: 'spa' })
}
const { phone, code } = prepareDemonstration()
console.log(
  `\n  拾光创作  ${url}/h5/\n  登录：手机号 ${phone}，验证码 ${code}（其他手机号的验证码会显示在这里）\n`,
)
