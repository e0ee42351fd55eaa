import { join } from 'node:path'
import { prepareApp, preparePackages } from './prepare.mjs'
import { root, run } from './run.mjs'

const out = join(root, process.env.ORMELO_DIST || 'dist')
await preparePackages()
await prepareApp(out)

const { bundleFor } = await import('./build.mjs')
const program = join(out, 'bench.js')
await bundleFor('node', 'bench/bench.ts', program)
process.exitCode = await run(process.execPath, ['--expose-gc', program])
