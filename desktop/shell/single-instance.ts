import { createHash } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export interface InstanceLock {
  release(): Promise<void>
}

const answerWaitMs = 2_000
const maxMessageLength = 100_000

/**
 * Makes this the only instance over a folder. When another one holds it, that one is handed the arguments of
 * this start, and the answer is nothing.
 */
export async function lockInstance(
  folder: string,
  args: readonly string[],
  onSecondStart: (args: readonly string[]) => void,
): Promise<InstanceLock | undefined> {
  const address = socketAddress(folder)
  const listen = () => listenForStarts(address, onSecondStart)
  const server = await listen().catch(async (error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE') throw error
    if (await handOver(address, args)) return undefined
    // left behind by an instance that was killed
    await rm(address, { force: true })
    return listen()
  })
  return server && { release: () => new Promise((resolve) => server.close(() => resolve())) }
}

/** A socket in the folder itself; elsewhere when the path is longer than an operating system takes. */
function socketAddress(folder: string): string {
  const inFolder = join(folder, 'instance.sock')
  const digest = createHash('sha256').update(folder).digest('hex').slice(0, 24)
  if (process.platform === 'win32') return `\\\\.\\pipe\\ormelo-${digest}`
  return Buffer.byteLength(inFolder) <= 100 ? inFolder : join(tmpdir(), `ormelo-${digest}.sock`)
}

function listenForStarts(address: string, onSecondStart: (args: readonly string[]) => void): Promise<Server> {
  const server = createServer((socket) => {
    readMessage(socket, (text) => {
      const args = parseArguments(text)
      if (args) onSecondStart(args)
      socket.end('ok')
    })
  })
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(address, () => resolve(server))
  })
}

/** False when nobody listens there. An instance that is too busy to answer still holds the lock. */
function handOver(address: string, args: readonly string[]): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address)
    const finish = (isHeld: boolean) => {
      socket.destroy()
      resolve(isHeld)
    }
    socket.once('connect', () => socket.write(`${JSON.stringify(args)}\n`))
    socket.once('data', () => finish(true))
    socket.setTimeout(answerWaitMs, () => finish(true))
    socket.once('error', () => finish(false))
  })
}

function readMessage(socket: Socket, onMessage: (text: string) => void): void {
  let text = ''
  socket.setEncoding('utf8')
  socket.on('error', () => socket.destroy())
  socket.on('data', (chunk) => {
    text += chunk
    if (text.length > maxMessageLength) socket.destroy()
    else if (text.endsWith('\n')) onMessage(text)
  })
}

function parseArguments(text: string): readonly string[] | undefined {
  try {
    const args: unknown = JSON.parse(text)
    return Array.isArray(args) && args.every((arg) => typeof arg === 'string') ? args : undefined
  } catch {
    return undefined
  }
}
