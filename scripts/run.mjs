// The commands that README.md lists. Each is enough by itself on a machine that has only Node and git, so this file
// uses nothing that would have to be installed.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))
// The demonstration has settings of its own, also where a shell holds a tenant's.
for (const name in process.env) if (name.startsWith('VITE_')) delete process.env[name]
const isWindows = process.platform === 'win32'

function run(command, parameters, settings = {}) {
  const { status } = spawnSync(command, parameters, { stdio: 'inherit', shell: isWindows, ...settings })
  if (status !== 0) process.exit(status ?? 1)
}
const tool = (name, ...parameters) => run(join('node_modules', '.bin', name), parameters)

function install() {
  const wanted = createHash('sha1').update(readFileSync('package-lock.json')).digest('hex')
  const mark = 'node_modules/.installed'
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return
  run('npm', ['ci', '--no-audit', '--no-fund'])
  writeFileSync(mark, wanted)
}

const isOnPath = (name) =>
  process.env.PATH.split(delimiter)
    .map((folder) => join(folder, name))
    .find(existsSync)
const findBrowser = () =>
  process.env.CHROMIUM_PATH || ['chromium', 'chromium-browser', 'google-chrome'].map(isOnPath).find(Boolean)

/** A browser that is there already; else Debian's, where we may install it; else Playwright's own. */
function browser() {
  if (!findBrowser() && process.getuid?.() === 0 && isOnPath('apt-get')) {
    spawnSync('apt-get', ['update'], { stdio: 'ignore' })
    spawnSync('apt-get', ['install', '-y', '--no-install-recommends', 'chromium'], { stdio: 'inherit' })
  }
  if (!findBrowser()) tool('playwright', 'install', 'chromium')
  return findBrowser() ?? ''
}

const build = () => tool('vite', 'build', '--mode', 'demo', '--logLevel', 'warn')
const script = (...parameters) => run('node', ['--import', 'tsx', ...parameters])

const commands = {
  start() {
    build()
    script('stand-in/main.ts')
  },
  dev: () => script('stand-in/main.ts', '--dev'),
  test() {
    tool('vue-tsc', '--noEmit')
    run('npm', ['run', '--silent', 'lint'])
    tool('vitest', 'run')
    build()
    process.env.CHROMIUM_PATH = browser()
    tool('playwright', 'test')
  },
  bench() {
    build()
    process.env.CHROMIUM_PATH = browser()
    script('bench/run.ts')
  },
}

install()
commands[process.argv[2]]()
