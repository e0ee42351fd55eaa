import { useState } from 'react'
import type { ByteLogEntry, PairedDevice } from '#core/devices/records.ts'
import { countNoun, formatCount } from '#core/words/numbers.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { stripFailurePrefix } from '../../../kit/operations/strip-failure-prefix.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { ByteLogTable } from '../../../parts/devices/ByteLogTable.tsx'
import { byteLogFileName, byteLogText } from '../../../parts/devices/byte-log-text.ts'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'

const reading = { key: 'log', operation: 'readByteLog', failure: 'Couldn’t load the byte log' } as const
// the newest of the two failed or went well: the other one's failure is no longer news
const copying = {
  key: 'copy',
  errorSlot: 'save',
  operation: 'copyByteLog',
  failure: 'Couldn’t copy the log',
} as const
const exporting = {
  key: 'export',
  errorSlot: 'save',
  operation: 'exportByteLog',
  failure: 'Couldn’t export the log',
} as const

/** The log as it stood when it was last read: it doesn't grow by itself. */
export function ByteLog({ paired }: { readonly paired: readonly PairedDevice[] }) {
  const { devices, files } = useRidingPlatform()
  const clock = useClock()
  const { run, isPending, errorOf } = useOperations<'log' | 'copy' | 'export' | 'save'>()
  const [entries, setEntries] = useState<readonly ByteLogEntry[]>()
  const [done, setDone] = useState<string>()
  const deviceNames = new Map(paired.map(({ id, name }) => [id, name]))
  const text = () => byteLogText(entries ?? [], (id) => deviceNames.get(id) ?? id)

  async function refresh(): Promise<void> {
    setDone(undefined)
    const read = await run(reading, devices.readByteLog)
    if (read.ok) setEntries(read.value)
  }
  async function copy(): Promise<void> {
    setDone(undefined)
    const copied = await run(copying, async () => {
      if (!navigator.clipboard) throw new Error('Copying is not available here. Use Export instead.')
      await navigator.clipboard.writeText(text())
    })
    if (copied.ok)
      setDone(`Copied ${countNoun(entries?.length ?? 0, 'line', 'lines', formatCount)} to the clipboard.`)
  }
  async function exportLog(): Promise<void> {
    setDone(undefined)
    const name = byteLogFileName(new Date(clock.now()))
    const saved = await run(exporting, () => files.saveFile(name, new TextEncoder().encode(text())))
    if (saved.ok) setDone(saved.value === undefined ? 'Export cancelled.' : `Saved ${saved.value}.`)
  }
  useMountEffect(() => {
    void refresh()
  })

  const error = errorOf('log')
  const actionError = errorOf('save')
  return (
    <ByteLogTable
      entries={entries ?? []}
      loading={isPending('log') || (entries === undefined && !error)}
      exporting={isPending('export')}
      deviceNames={deviceNames}
      {...(error ? { error: stripFailurePrefix(error, reading.failure) } : {})}
      {...(actionError ? { actionError } : {})}
      {...(done ? { notice: done } : {})}
      onRefresh={refresh}
      onCopy={copy}
      onExport={exportLog}
    />
  )
}
