// The commands that README.md lists. Each is enough by itself on a machine that has only Node and git, so this file
// uses nothing that would have to be installed.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))
const [, , command, ...files] = process.argv
// The demonstration has settings of its own, also where a shell holds a tenant's.
for (const name in process.env) if (name.startsWith('VITE_') && command !== 'phone') delete process.env[name]
const isWindows = process.platform === 'win32'

const start = (program, parameters, stdio = 'inherit') =>
  spawn(program, parameters, { stdio, shell: isWindows })

/** Resolves to whether it went well, like all that follows. */
async function run(program, parameters, stdio) {
  const [status] = await once(start(program, parameters, stdio), 'close')
  return status === 0
}
const tool = (name, ...parameters) => run(join('node_modules', '.bin', name), parameters)

async function install() {
  const wanted = createHash('sha1').update(readFileSync('package-lock.json')).digest('hex')
  const mark = 'node_modules/.installed'
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return true
  const isDone = await run('npm', ['ci', '--no-audit', '--no-fund'])
  if (isDone) writeFileSync(mark, wanted)
  return isDone
}

const isOnPath = (name) =>
  process.env.PATH.split(delimiter)
    .map((folder) => join(folder, name))
    .find(existsSync)
const findBrowser = () =>
  process.env.CHROMIUM_PATH || ['chromium', 'chromium-browser', 'google-chrome'].map(isOnPath).find(Boolean)

/** A browser that is there already; else Debian's, where we may install it; else Playwright's own. */
async function browser() {
  if (!findBrowser() && process.getuid?.() === 0 && isOnPath('apt-get')) {
    await run('apt-get', ['update'], 'ignore')
    await run('apt-get', ['install', '-y', '--no-install-recommends', 'chromium'])
  }
  const found = findBrowser()
  process.env.CHROMIUM_PATH = found ?? ''
  return found ? true : tool('playwright', 'install', 'chromium')
}

// Two builds at once write the same files.
const build = () => tool('vite', 'build', '--mode', 'demo', '--logLevel', 'warn', '--bypass-lock')
const script = (...parameters) => run('node', ['--import', 'tsx', ...parameters])

/** Runs the browser tests, or those of the named files alone. */
const e2e = async () => (await build()) && (await browser()) && tool('playwright', 'test', ...files)

/** Runs one of package.json's scripts beside something else, and tells of it in one piece. */
async function check(name) {
  const child = start('npm', ['run', '--silent', name], 'pipe')
  const said = []
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (part) => said.push(part))
  const [status] = await once(child, 'close')
  if (status === 0) console.log(`\n✓ ${name}\n`)
  else console.log(`\n✗ npm run ${name}\n\n${Buffer.concat(said)}`)
  return status === 0 ? [] : [name]
}

async function test() {
  const checks = Promise.all(['types', 'lint', 'unit'].map(check))
  const failed = [...((await e2e()) ? [] : ['browser tests']), ...(await checks).flat()]
  console.log(failed.length ? `\n✗ failed: ${failed.join(', ')}` : '\n✓ types, lint, unit and browser tests')
  return failed.length === 0
}

const commands = {
  start: async () => (await build()) && script('stand-in/main.ts'),
  dev: () => script('stand-in/main.ts', '--dev'),
  test,
  e2e,
  phone: () => script('scripts/phone.ts'),
  bench: async () => (await build()) && (await browser()) && script('bench/run.ts'),
}

const isDone = (await install()) && (await commands[command]())
process.exitCode = isDone ? 0 : 1
