import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { fail, reasonIn } from './fail.mjs'
import { installOnDebian } from './run.mjs'
import { fingerprint, stampOf } from './sources.mjs'

/** Builds what changed, and sees to the browser that draws the window. */
export async function prepareApp(out) {
  await buildChanged(out).catch(({ message }) => fail(reasonIn(message) ?? message))
  await findOrInstallBrowser(out)
}

/** Builds into the folder unless it holds the build of these very sources already. */
async function buildChanged(out) {
  const built = await readFile(stampOf(out), 'utf8').catch(() => '')
  if (built === (await fingerprint())) return
  console.log('Building Ormelo…')
  // loaded only now: the builders take longer to load than Ormelo
  const { build } = await import('./build.mjs')
  await build(out)
}

/** The tests sign in with a keychain of their own; where none can be had, they say so and skip it. */
export async function prepareKeychain() {
  if (process.platform === 'linux' && !existsSync('/usr/bin/gnome-keyring-daemon')) {
    await installOnDebian('dbus', 'gnome-keyring')
  }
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
