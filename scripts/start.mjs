import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { prepare } from './prepare.mjs'
import { root, run } from './run.mjs'

const out = join(root, 'dist')
await prepare(out)

// an interrupt from the terminal reaches Ormelo as well, which needs a moment to close
process.on('SIGINT', () => {})
process.on('SIGTERM', () => {})
process.exitCode = await run(process.execPath, [join(out, 'main.js'), ...process.argv.slice(2)], {
  env: { ...process.env, ORMELO_TRANSPORT: process.env.ORMELO_TRANSPORT || usualTransport() },
})

/** A rider rides on the real trainer; a computer without Bluetooth gets simulated devices. */
function usualTransport() {
  if (process.platform !== 'linux') return 'adapter'
  const adapters = '/sys/class/bluetooth'
  return existsSync(adapters) && readdirSync(adapters).length > 0 ? 'adapter' : 'sim'
}
