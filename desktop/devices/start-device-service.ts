import type { LogFile } from '../logs/log-file.ts'
import { type ServiceProcess, startServiceProcess } from '../shell/service-process.ts'

interface DeviceServiceOptions {
  readonly script: string
  readonly databasePath: string
  readonly isPackaged: boolean
  readonly log: LogFile
}

/** Starts the device service's process over one account's database, with its output joined to the log. */
export function spawnBle({ script, databasePath, isPackaged, log }: DeviceServiceOptions): ServiceProcess {
  const output = logLines(log, '[ble]', process.stdout)
  const errors = logLines(log, '[ble] ERROR', process.stderr)
  const service = startServiceProcess({
    script,
    name: 'ormelo-ble',
    env: {
      ...process.env,
      ORMELO_TRANSPORT: process.env.ORMELO_TRANSPORT || (isPackaged ? 'adapter' : 'sim'),
      ORMELO_DB_PATH: databasePath,
    },
    onOutput: output.add,
    onErrorOutput: errors.add,
  })
  service.onExit((code) => {
    output.flush()
    errors.flush()
    console.log(`[main] the Bluetooth process exited (code ${code ?? 'none'})`)
  })
  return service
}

const leadingTime = /^(\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z)(.*)$/

/** Writes a stream's whole lines to the log behind a prefix, after the time that a line brings itself. */
function logLines(log: Pick<LogFile, 'write'>, prefix: string, echo: { write(text: string): unknown }) {
  let rest = ''
  const write = (line: string) => {
    if (line.trim() === '') return
    const [, time, text] = leadingTime.exec(line) ?? []
    log.write(time === undefined ? `${prefix} ${line}` : `${time} ${prefix}${text}`)
  }
  return {
    add(chunk: string) {
      echo.write(chunk)
      const lines = (rest + chunk).split('\n')
      rest = lines.pop() ?? ''
      for (const line of lines) write(line)
    },
    flush() {
      write(rest)
      rest = ''
    },
  }
}
