import { join } from 'node:path'
import { prepareApp, preparePackages } from './prepare.mjs'
import { root, run } from './run.mjs'

const out = join(root, process.env.ORMELO_DIST || 'dist')
await preparePackages()
await prepareApp(out)

const { bundleFor } = await import('./build.mjs')
await bundleFor('node', 'bench/empty-page.ts', join(out, 'empty-page.js'))
await bundleFor('node', 'bench/bench.ts', join(out, 'bench.js'))
process.exitCode = await run(process.execPath, ['--expose-gc', join(out, 'bench.js')])
