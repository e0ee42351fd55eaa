import { join } from 'node:path'
import { preparePackages } from './packages.mjs'
import { root } from './run.mjs'

await preparePackages()
const { createServer } = await import('vite')
const server = await createServer({
  configFile: join(root, 'scripts/page.config.mjs'),
  logLevel: 'warn',
  server: { open: '/kit.html' },
})
await server.listen()
console.log(`Every control in every state: ${new URL('kit.html', server.resolvedUrls.local[0])}`)
