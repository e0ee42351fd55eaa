import { useState } from 'react'
import type { PairedDevice } from '#core/devices/records.ts'
import { Button } from '../../../kit/Button.tsx'
import { Select } from '../../../kit/form/Select.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { Text } from '../../../kit/Text.tsx'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'

/** By their milliseconds. */
const durations = [
  { value: '5000', label: '5 seconds' },
  { value: '20000', label: '20 seconds' },
  { value: '60000', label: '60 seconds' },
] as const

/** Lets a simulated device vanish for a while. */
export function DropoutSimulator({ paired }: { readonly paired: readonly PairedDevice[] }) {
  const { devices } = useRidingPlatform()
  const { run, isPending, errorOf, dismiss } = useOperations<'dropout'>()
  const [chosen, choose] = useState<string>()
  const [duration, setDuration] = useState<(typeof durations)[number]['value']>('5000')
  const [done, setDone] = useState<string>()
  const device = paired.find(({ id }) => id === chosen) ?? paired[0]
  if (!device) return <Text tone="soft">Pair a device first, then you can make it drop out.</Text>

  async function drop({ id, name }: PairedDevice): Promise<void> {
    setDone(undefined)
    const failure = 'Couldn’t simulate a dropout'
    const dropped = await run({ key: 'dropout', operation: 'simulateDropout', failure, deviceId: id }, () =>
      devices.simulateDropout(id, Number(duration)),
    )
    const length = durations.find(({ value }) => value === duration)?.label
    if (dropped.ok) setDone(`${name} is offline for ${length}, then it should reconnect.`)
  }
  const error = errorOf('dropout')
  return (
    <Stack gap={4}>
      <Text tone="soft">
        Makes a device vanish so you can watch the ride screen reconnect. Only works with the Bluetooth
        simulator.
      </Text>
      <Row wrap gap={3} align="End">
        <Select
          label="Device"
          value={device.id}
          options={paired.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={(id) => {
            choose(id)
            setDone(undefined)
          }}
        />
        <Select label="Offline for" value={duration} options={durations} onChange={setDuration} />
        <Button variant="primary" loading={isPending('dropout')} onClick={() => drop(device)}>
          Simulate dropout
        </Button>
      </Row>
      {error && (
        <Notice tone="error" onDismiss={() => dismiss('dropout')}>
          {error}
        </Notice>
      )}
      {done && !error && <Notice tone="success">{done}</Notice>}
    </Stack>
  )
}
