import { join } from 'node:path'
import { preparePackages } from './packages.mjs'
import { prepareApp, prepareKeychain } from './prepare.mjs'
import { root, runNpm } from './run.mjs'

await preparePackages()
for (const check of ['types', 'lint', 'directions', 'unit']) await mustPass(check)
// only the whole application needs a browser
await prepareApp(join(root, 'dist'))
await prepareKeychain()
await mustPass('e2e')

async function mustPass(check) {
  const code = await runNpm('run', check)
  if (code !== 0) process.exit(code)
}
