import { useState } from 'react'
import { instantOf } from '#core/base/days.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { PollEvery } from '../../../kit/PollEvery.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import { WhySheet } from '../../../parts/why/WhySheet.tsx'
import { FactList } from './FactList.tsx'
import styles from './HeartForPowerPanel.module.css'
import { heartForPowerLine, heartForPowerWhy, heartNoneWords } from './heart-for-power.ts'

/** The comparison is worked out right after the ride. */
const freshMs = 600_000
const pollMs = 2000
const pollForMs = 30_000

/** The ride's heart rate, against what is usual for the rider at its power. */
export function HeartForPowerPanel({ ride }: { readonly ride: Ride }) {
  const { rides } = usePlatform()
  const { now } = useClock()
  const [openedAt] = useState(now)
  const [heart, setHeart] = useState(ride.heart)
  const [isExpected, setExpected] = useState(
    ride.metrics.avgHeartRateBpm !== undefined && openedAt - Date.parse(ride.endedAt) < freshMs,
  )
  const [isExplained, setExplained] = useState(false)
  if (!heart?.observed && !heart?.none) {
    if (!isExpected) return null
    return (
      <PollEvery
        everyMs={pollMs}
        until={openedAt + pollForMs}
        onExpired={() => setExpected(false)}
        onPoll={() =>
          void readHeart(rides, ride).then(
            (latest) => latest && setHeart(latest),
            // asked again in a moment
            () => {},
          )
        }
      />
    )
  }
  const { observed } = heart
  if (!observed) {
    const words = heartNoneWords(heart)
    return words ? <p className={styles.line}>{words}</p> : null
  }
  const line = heartForPowerLine(heart, ride)
  return (
    <Surface
      as="section"
      inRow
      title="Heart rate for the power"
      titleAside={<WhyButton label="Why? Heart rate" onClick={() => setExplained(true)} />}
    >
      <FactList
        label="Heart rate for the power"
        facts={[
          { label: 'Heart rate', value: `${Math.round(observed.actualBpm)} bpm` },
          { label: 'Your usual for this power', value: `${Math.round(observed.expectedBpm)} bpm` },
        ]}
      />
      {line && <p className={styles.line}>{line}</p>}
      {isExplained && (
        <WhySheet why={heartForPowerWhy(ride, observed, now())} onClose={() => setExplained(false)} />
      )}
    </Surface>
  )
}

/** From the list, which reads none of the ride's seconds. */
async function readHeart(rides: Pick<ServicesRecord['rides'], 'list'>, { id, startedAt }: Ride) {
  const until = instantOf(Date.parse(startedAt) + 1)
  const { items } = await rides.list({ since: startedAt, until })
  return items.find((ride) => ride.id === id)?.heart
}
