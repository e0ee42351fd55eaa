import { join } from 'node:path'
import { prepareApp, prepareKeychain, preparePackages } from './prepare.mjs'
import { root, runNpm } from './run.mjs'

await preparePackages()
for (const check of ['types', 'lint', 'directions']) await mustPass(check)
await prepareApp(join(root, 'dist'))
await prepareKeychain()
await mustPass('tests')

async function mustPass(check) {
  const code = await runNpm('run', check)
  if (code !== 0) process.exit(code)
}
