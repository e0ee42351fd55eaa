import { useRef } from 'react'
import type { OnboardingState } from '#core/contract/records/athlete-records.ts'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { SwitchRow } from '../../../kit/form/SwitchRow.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useFirstRunRecorder } from '../flow/use-first-run-recorder.ts'

export type RampTestDay = NonNullable<OnboardingState['rampTest']>

const days = [
  { value: 'today', label: 'Today, as my first ride' },
  { value: 'later', label: 'Later this week' },
] as const

interface RampTestOfferProps {
  readonly door: NonNullable<OnboardingState['door']>
  /** Nothing unless one is to be ridden. */
  readonly value: RampTestDay | undefined
  readonly onChange: (day: RampTestDay | undefined) => void
}

/** A measured FTP, for a rider who wants more than a guess. */
export function RampTestOffer({ door, value, onChange }: RampTestOfferProps) {
  const record = useFirstRunRecorder()
  useMountEffect(() => {
    record('test.offered', { door })
  })
  return (
    <>
      <SwitchRow
        label="Book a ramp test too"
        description="A ride to measure your FTP that gets a little harder each minute until you stop."
        checked={value !== undefined}
        track="ramp-test"
        onChange={(on) => onChange(on ? 'later' : undefined)}
      />
      {value && <TestDay value={value} onChange={onChange} />}
    </>
  )
}

/** Comes up below the switch, where the page's foot may hide it. */
function TestDay({ value, onChange }: Pick<RampTestOfferProps, 'value' | 'onChange'>) {
  const box = useRef<HTMLDivElement>(null)
  useMountEffect(() => {
    box.current?.scrollIntoView({ block: 'nearest' })
  })
  return (
    <div ref={box}>
      <RadioChoice label="When?" options={days} value={value} track="goal-option" onChange={onChange} />
    </div>
  )
}
