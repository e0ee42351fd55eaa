import { useState } from 'react'
import type { Ride, RideLoadEstimate } from '#core/contract/records/ride-records.ts'
import { formatEffort } from '#core/words/efforts.ts'
import { readingScale } from '#platform/ride/analysis/reading-scale.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { ReadingBar } from '../../../parts/figures/index.ts'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import { WhySheet } from '../../../parts/why/WhySheet.tsx'
import styles from './LoadEstimatePanel.module.css'
import { loadEstimateWhy } from './load-estimate-why.ts'

interface LoadEstimateProps {
  readonly ride: Ride
  readonly estimate: RideLoadEstimate
}

/** How hard a ride without power was, as far as that can be told. */
export function LoadEstimatePanel(props: LoadEstimateProps) {
  const [isExplained, setExplained] = useState(false)
  const { now } = useClock()
  const suggests = (
    <>
      <EstimateBars {...props} />
      <p>The load counts toward your fitness like the load of any other ride.</p>
    </>
  )
  return (
    <Surface
      as="section"
      title="Estimated load"
      titleAside={<WhyButton label="Why? The load" onClick={() => setExplained(true)} />}
    >
      <EstimateBars {...props} />
      {isExplained && (
        <WhySheet
          why={loadEstimateWhy(props.ride, props.estimate, suggests, now())}
          onClose={() => setExplained(false)}
        />
      )}
    </Surface>
  )
}

function EstimateBars({ ride: { metrics }, estimate }: LoadEstimateProps) {
  const { effort, load } = metrics
  return (
    <ul className={styles.bars}>
      <Bar
        name="Effort"
        reading={{ low: estimate.effortLow, value: effort, high: estimate.effortHigh }}
        highest={1.6}
        format={formatEffort}
      />
      <Bar
        name="Load"
        reading={{ low: estimate.loadLow, value: load, high: estimate.loadHigh }}
        highest={Math.max(50, 2.5 * load)}
        format={(value) => String(Math.round(value))}
      />
    </ul>
  )
}

function Bar(props: {
  readonly name: string
  readonly reading: { readonly low: number; readonly value: number; readonly high: number }
  readonly highest: number
  readonly format: (value: number) => string
}) {
  const { name, reading, highest, format } = props
  const [low, value, high] = [reading.low, reading.value, reading.high].map(format)
  return (
    <li>
      <span className={styles.name}>
        {name} <b>≈{value}</b>
      </span>
      <ReadingBar
        view="glance"
        reading={reading}
        scale={readingScale([{ reading }], { low: 0, high: highest })}
        format={format}
        formatBare={format}
        label={`${name} about ${value}, likely ${low} to ${high}`}
      />
    </li>
  )
}
