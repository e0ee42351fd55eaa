import { execFile } from 'node:child_process'
import { chmod, readFile, writeFile } from 'node:fs/promises'
import { type AddressInfo, connect } from 'node:net'
import { join } from 'node:path'
import { createServer } from 'node:tls'
import { promisify } from 'node:util'
import { findBrowser } from '#desktop/shell/find-browser.ts'

/**
 * A browser program for which a site's own address leads to a server on this computer. Nothing where this computer
 * can't make a certificate.
 */
export async function makeSiteBrowser(options: {
  readonly folder: string
  readonly host: string
  /** The origin of the site's stand-in, without encryption. */
  readonly origin: string
}): Promise<{ readonly program: string; close(): Promise<void> } | undefined> {
  const { folder, host, origin } = options
  const [key, cert] = [join(folder, 'key.pem'), join(folder, 'cert.pem')]
  const request = ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-subj', `/CN=${host}`]
  const made = await promisify(execFile)('openssl', [...request, '-keyout', key, '-out', cert]).catch(
    () => undefined,
  )
  if (!made) return undefined
  const server = createServer({ key: await readFile(key), cert: await readFile(cert) }, (socket) => {
    const site = connect(Number(new URL(origin).port), '127.0.0.1')
    socket.on('error', () => site.destroy())
    site.on('error', () => socket.destroy())
    socket.pipe(site).pipe(socket)
  })
  await new Promise<void>((ready) => {
    server.listen(0, '127.0.0.1', ready)
  })
  const { port } = server.address() as AddressInfo
  const program = join(folder, 'browser')
  const flags = `--ignore-certificate-errors --host-resolver-rules='MAP ${host} 127.0.0.1:${port}'`
  await writeFile(program, `#!/bin/sh\nexec '${findBrowser(process)}' ${flags} "$@"\n`)
  await chmod(program, 0o755)
  return {
    program,
    async close() {
      server.close()
    },
  }
}
