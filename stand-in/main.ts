/*
 * Starts the service, with Vite behind it for `--dev`, then prepares the demonstration and prints
 * where to find it. The server has to exist before Vite, whose hot reload shares it; requests that
 * arrive while Vite loads wait for its promise in askVite.
 */
import type { ViteDevServer } from 'vite'
import { prepareDemonstration } from './demonstration'
import type { Handler } from './http'
import { startService } from './server'

const wanted = process.env.PORT
const isDevelopment = process.argv.includes('--dev')
let vite: Promise<ViteDevServer>
const askVite: Handler = async (request, response) => (await vite).middlewares(request, response)

/** Starts on the port that `PORT` names, or else on the first free one from 5180. */
async function start(port: number): ReturnType<typeof startService> {
  try {
    return await startService({ port, fallback: isDevelopment ? askVite : undefined })
  } catch (error) {
    // Only a taken port is dealt with here.
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    // A port asked for by name is never swapped for another.
    if (wanted) {
      console.error(`端口 ${port} 已被占用。请换一个端口，或不设 PORT，自动选用空闲端口。`)
      process.exit(1)
    }
    console.log(`端口 ${port} 已被占用，改用 ${port + 1}。`)
    return start(port + 1)
  }
}

const { url, server } = await start(Number(wanted ?? 5180))
if (isDevelopment) {
  vite = import('vite').then(({ createServer }) =>
    createServer({ mode: 'demo', server: { middlewareMode: true, hmr: { server } }, appType: 'spa' }),
  )
  // Holds the addresses back until Vite is ready.
  await vite
}
const { phone, code } = prepareDemonstration()
console.log(
  `\n  拾光创作  ${url}/h5/\n  组件演示  ${url}/h5/#/pages/demo/index\n  登录：手机号 ${phone}，验证码 ${code}（其他手机号的验证码会显示在这里）\n`,
)
