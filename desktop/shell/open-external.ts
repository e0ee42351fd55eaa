import { spawn } from 'node:child_process'

/** Opens an address in the rider's browser, or a file's folder in the system's file browser. */
export function openWithSystem(target: string, platform: NodeJS.Platform = process.platform): Promise<void> {
  const [program, args] = opener(target, platform)
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true })
    child.once('error', () => reject(new Error('Ormelo could not open that on this computer.')))
    child.once('spawn', () => {
      child.unref()
      resolve()
    })
  })
}

function opener(target: string, platform: NodeJS.Platform): readonly [string, readonly string[]] {
  if (platform === 'darwin') return ['open', [target]]
  if (platform === 'win32') return ['rundll32', ['url.dll,FileProtocolHandler', target]]
  return ['xdg-open', [target]]
}
