import { join } from 'node:path'
import { preparePackages } from './packages.mjs'
import { prepareApp } from './prepare.mjs'
import { root, run } from './run.mjs'

const out = join(root, process.env.ORMELO_DIST || 'dist')
await preparePackages()
await prepareApp(out)

const { bundleFor } = await import('./build.mjs')
for (const program of ['bench', 'empty-page', 'hurried', 'loop-watch']) {
  await bundleFor('node', `bench/${program}.ts`, join(out, `${program}.js`))
}
process.exitCode = await run(process.execPath, [
  '--expose-gc',
  join(out, 'bench.js'),
  ...process.argv.slice(2),
])
