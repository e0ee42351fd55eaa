import { join } from 'node:path'
import { bundleFor } from './build.mjs'
import { prepare } from './prepare.mjs'
import { root, run } from './run.mjs'

const out = join(root, process.env.ORMELO_DIST || 'dist')
await prepare(out)

const program = join(out, 'bench.js')
await bundleFor('node', 'bench/bench.ts', program)
process.exitCode = await run(process.execPath, [program])
