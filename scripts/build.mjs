import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { readFile, rm, writeFile } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import react from '@vitejs/plugin-react'
import { build as bundle } from 'rolldown'
import { build as buildPage } from 'vite'
import { root } from './run.mjs'
import { fingerprint, revision, stampOf } from './sources.mjs'

/**
 * A packaged build is one for riders: it knows its server, and keeps its data apart from a developer's. Answers the
 * folders of the packages that became part of it.
 */
export async function build(out, { packaged = false } = {}) {
  const settings = {
    ORMELO_VERSION: JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).version,
    ORMELO_BUILD: revision(),
    ORMELO_PACKAGED: packaged ? 'yes' : 'no',
    ORMELO_BUILT_API_URL: (packaged && process.env.ORMELO_API_URL) || '',
    ORMELO_BUILT_WEBSITE: (packaged && process.env.ORMELO_WEBSITE) || '',
    ORMELO_BUILT_ARCHIVE_EMAIL: (packaged && process.env.ORMELO_ARCHIVE_EMAIL) || '',
  }
  const { NODE_ENV } = process.env
  const stamp = await fingerprint()
  await rm(stampOf(out), { force: true })
  const outputs = await Promise.all([
    buildPage({
      configFile: false,
      root: join(root, 'ui/shell'),
      plugins: [react()],
      logLevel: 'warn',
      build: {
        outDir: join(out, 'page'),
        emptyOutDir: true,
        target: 'chrome140',
        // the page's content policy allows no texts in place of files
        assetsInlineLimit: 0,
        chunkSizeWarningLimit: 4_000,
        rolldownOptions: {
          checks: { pluginTimings: false },
          output: { codeSplitting: { groups: pageScripts } },
        },
      },
    }),
    bundleFor('node', 'desktop/main.ts', join(out, 'main.js'), settings),
    bundleFor('node', 'ble/main.ts', join(out, 'ble.js'), settings),
    bundleFor('node', 'desktop/shell/find-browser.ts', join(out, 'find-browser.js')),
    bundleFor('browser', 'desktop/page-script.ts', join(out, 'page-script.js')),
    buildLibrary(out, packaged),
  ])
  // the page's builder leaves "production" there, which whatever is started next would inherit
  if (NODE_ENV === undefined) delete process.env.NODE_ENV
  else process.env.NODE_ENV = NODE_ENV
  // last, so that the next start ends what was interrupted
  if (!packaged) await writeFile(stampOf(out), stamp)
  return packagesIn(outputs)
}

function packagesIn(outputs) {
  const chunks = outputs.flatMap((output) => output?.output ?? [])
  const places = chunks.flatMap(({ moduleIds = [] }) => moduleIds).map((id) => packagePlace.exec(id)?.[0])
  return [...new Set(places.filter((place) => place !== undefined))].map((place) => resolve(place))
}

const packagePlace = /^[^\0]*[\\/]node_modules[\\/](@[^\\/]+[\\/])?[^\\/]+/

/** What the page starts with, in several scripts: the browser parses them side by side. */
const pageScripts = Object.entries({
  react: /node_modules[\\/](react|react-dom|scheduler)[\\/]/,
  core: /[\\/](core|node_modules[\\/]zod)[\\/]/,
  platform: /[\\/]platform[\\/]/,
}).map(([name, test]) => ({ name, test, tags: ['$initial'] }))

/** One file or two for each program: hundreds of small ones would take longer to find than to run. */
export function bundleFor(platform, input, file, settings = {}) {
  const define = Object.fromEntries(
    Object.entries(settings).map(([name, value]) => [`process.env.${name}`, JSON.stringify(value)]),
  )
  return bundle({
    input: join(root, input),
    platform,
    external: packagesApart,
    transform: { define },
    output: {
      dir: dirname(file),
      entryFileNames: basename(file),
      chunkFileNames: '[name].js',
      format: platform === 'node' ? 'esm' : 'iife',
      sourcemap: platform === 'node',
    },
  })
}

/** They read files that lie beside them. */
export const packagesApart = [
  'better-sqlite3',
  '@napi-rs/keyring',
  '@stoprocent/noble',
  'dbus-next',
  'playwright-core',
]

/** The workouts and plans take some seconds to make, so they are made again only when their maker changed. */
async function buildLibrary(out, packaged) {
  const program = join(out, 'library', 'build.js')
  await bundleFor('node', 'seeds/build-seeds.ts', program)
  const maker = createHash('sha256')
    .update(await readFile(program))
    .update(String(packaged))
    .digest('hex')
  const stamp = join(out, 'library', 'maker.txt')
  if ((await readFile(stamp, 'utf8').catch(() => '')) === maker) return
  const { buildCatalog, buildSeeds } = await import(`${pathToFileURL(program)}?${maker}`)
  if (packaged) await buildCatalog(join(out, 'catalog.json'))
  else await buildSeeds(join(out, 'seeds'))
  await writeFile(stamp, maker)
}

if (process.argv[1] && resolve(process.argv[1]) === resolve(import.meta.filename)) {
  const folder = process.argv[2] ?? 'dist'
  await build(join(root, folder))
}
