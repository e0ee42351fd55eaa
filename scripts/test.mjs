import { join } from 'node:path'
import { prepare } from './prepare.mjs'
import { root, runNpm } from './run.mjs'

await prepare(join(root, 'dist'))

for (const check of ['types', 'lint', 'directions', 'tests']) {
  const code = await runNpm('run', check)
  if (code !== 0) process.exit(code)
}
