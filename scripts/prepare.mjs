import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { hearNpm, root, run, runNpm } from './run.mjs'
import { fingerprint } from './sources.mjs'

const oldestNode = [20, 19]
const compilers = ['python3', 'make', 'g++']

/** Installs the packages that the lock file names, unless they are there. */
export async function preparePackages() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < oldestNode[0] || (major === oldestNode[0] && minor < oldestNode[1])) {
    fail(`Ormelo needs Node.js ${oldestNode.join('.')} or later; this is ${process.versions.node}.`)
  }
  // a clean installation would take the folder away from under a developer's other programs
  if (!packagesAreInstalled()) await install(existsSync(join(root, 'node_modules')) ? 'install' : 'ci')
  if (!databaseLoads()) await install('rebuild', 'better-sqlite3')
}

async function install(...command) {
  console.log('Installing packages…')
  // without a network npm would go on trying for minutes
  const args = [...command, '--no-audit', '--no-fund', '--fetch-retries=1', ...ownHeaders()]
  const { code, errors } = await hearNpm(...args)
  if (code === 0) return
  if (/^npm \S+ (network|code (EAI_AGAIN|ENOTFOUND|ECONNREFUSED))\b/m.test(errors)) {
    fail('The packages could not be downloaded. Connect to the internet, then start again.')
  }
  // where no ready-made program can be had, the native packages are compiled
  if ((await installOnDebian(...compilers)) && (await runNpm(...args)) === 0) return
  const isMissing = (program) => spawnSync(program, ['--version']).error !== undefined
  fail(
    process.platform !== 'win32' && compilers.some(isMissing)
      ? 'The database has to be built on this computer. Install python3, make and g++, then start again.'
      : 'The packages could not be installed.',
  )
}

/** The database's package fits one version of Node alone: after a new one it is installed again. */
function databaseLoads() {
  try {
    const Database = createRequire(import.meta.url)('better-sqlite3')
    new Database(':memory:').close()
    return true
  } catch {
    return false
  }
}

/** Most installations of Node bring what its native packages are compiled with, which spares a download. */
function ownHeaders() {
  const folder = dirname(dirname(process.execPath))
  return existsSync(join(folder, 'include/node/node.h')) ? [`--nodedir=${folder}`] : []
}

/** Builds what changed, and sees to the browser that draws the window. */
export async function prepareApp(out) {
  await buildChanged(out).catch((error) => fail(error.message))
  await findOrInstallBrowser(out)
}

/** Builds into the folder unless it holds the build of these very sources already. */
async function buildChanged(out) {
  const stamp = await fingerprint()
  const file = join(out, 'sources.txt')
  if ((await readFile(file, 'utf8').catch(() => '')) === stamp) return
  console.log('Building Ormelo…')
  // loaded only now: the builders take longer to load than Ormelo
  const { build } = await import('./build.mjs')
  await build(out)
  await writeFile(file, stamp)
}

/** The tests sign in with a keychain of their own; where none can be had, they say so and skip it. */
export async function prepareKeychain() {
  if (process.platform === 'linux' && !existsSync('/usr/bin/gnome-keyring-daemon')) {
    await installOnDebian('dbus', 'gnome-keyring')
  }
}

/** npm notes in its folder what it installed there. */
function packagesAreInstalled() {
  const installed = packagesOf('node_modules/.package-lock.json')
  if (!installed) return false
  const { '': ormelo, ...wanted } = packagesOf('package-lock.json')
  // an optional package may be for another system, or could not be built here: only one of our own that needs no
  // building is sure to be there
  const mustBeThere = ({ optional, peer, hasInstallScript }, path) =>
    optional ? !hasInstallScript && path.slice('node_modules/'.length) in ormelo.optionalDependencies : !peer
  return Object.entries(wanted).every(([path, entry]) => {
    const found = installed[path]
    return found ? found.version === entry.version : !mustBeThere(entry, path)
  })
}

function packagesOf(lockFile) {
  const path = join(root, lockFile)
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : undefined
}

async function findOrInstallBrowser(out) {
  const { findBrowser } = await import(pathToFileURL(join(out, 'find-browser.js')))
  if (findBrowser(process)) return
  if (process.env.ORMELO_BROWSER) fail(`There is no browser at ${process.env.ORMELO_BROWSER}.`)
  if ((await installOnDebian('chromium')) && findBrowser(process)) return
  fail(
    'Ormelo draws its window with an installed browser: install Chrome, Chromium or Edge, then start again.',
  )
}

/** False where this is no Debian, or where only an administrator may install. */
async function installOnDebian(...packages) {
  const mayInstall = existsSync('/usr/bin/apt-get') && process.getuid() === 0
  if (!mayInstall) return false
  console.log(`Installing ${packages.join(', ')}…`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  await run('apt-get', ['update', '-qq'], { env })
  return (await run('apt-get', ['install', '-y', '-qq', ...packages], { env })) === 0
}

function fail(message) {
  console.error(message)
  process.exit(1)
}
