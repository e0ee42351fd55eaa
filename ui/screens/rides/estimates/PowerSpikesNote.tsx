import { Minus } from 'lucide-react'
import type { EntityId } from '#core/base/ids.ts'
import type { PowerSpikes } from '#core/contract/records/ride-records.ts'
import type { SpikesChange } from '#core/contract/records/ride-views.ts'
import { Button } from '../../../kit/Button.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import styles from './PowerSpikesNote.module.css'
import { spikeSeconds, spikesWords } from './spikes-words.ts'

const failure = 'Couldn’t change that'

/** Says which seconds a sensor got wrong, and lets the rider count them after all. */
export function PowerSpikesNote(props: {
  readonly rideId: EntityId
  readonly spikes: PowerSpikes
  readonly onChanged: (change: SpikesChange) => void
}) {
  const { rideId, spikes, onChanged } = props
  const { rides } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const { restored = false } = spikes
  const words = spikesWords(spikes)
  const them = spikeSeconds(spikes) === 1 ? 'it' : 'them'
  const change = async () => {
    const result = await run({ key: 'spikes', operation: 'restoreSpikes', failure }, () =>
      rides.setSpikesRestored(rideId, !restored),
    )
    if (result.ok) onChanged(result.value)
  }
  return (
    <div className={styles.note}>
      <Minus size={16} aria-hidden="true" />
      <p>
        {restored
          ? `Your max power and power curve include ${words}.`
          : `Ormelo left ${words} out of your max power and power curve. Power that high for that short is almost always a sensor glitch.`}
      </p>
      <Button variant="ghost" flush="end" loading={isPending('spikes')} onClick={() => void change()}>
        {restored ? `Leave ${them} out` : `Count ${them}`}
      </Button>
      <FailedNotice failure={failure} error={errorOf('spikes')} />
    </div>
  )
}
