import type { Ref } from 'react'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { MaxHeartRateEntry } from './MaxHeartRateEntry.tsx'

interface PrerequisitesProps {
  readonly isTest: boolean
  readonly hasStrap: boolean
  readonly maxHeartRateBpm: number | undefined
  readonly asksMaxHeartRate: boolean
  readonly startWatts: number
  readonly maxHeartRateRef: Ref<HTMLDivElement>
  readonly onConnectStrap: () => void
  readonly onSaveMaxHeartRate: (bpm: number) => Promise<unknown>
}

/** What a workout that holds the heart rate still needs, or what it does without. */
export function Prerequisites(props: PrerequisitesProps) {
  const { isTest, hasStrap, maxHeartRateBpm } = props
  const way = useWay()
  const openDevices = way.to({ screen: 'devices' })
  const openYou = way.to({ screen: 'you' })
  if (isTest) {
    return (
      <>
        {!hasStrap && (
          <p>
            <strong>The heart rate test needs a heart-rate strap.</strong>{' '}
            <LinkButton onClick={props.onConnectStrap}>Connect a strap</LinkButton>
          </p>
        )}
        {props.asksMaxHeartRate && (
          <MaxHeartRateEntry
            ref={props.maxHeartRateRef}
            value={maxHeartRateBpm}
            onSave={props.onSaveMaxHeartRate}
          />
        )}
      </>
    )
  }
  const instead = `Ormelo holds ${props.startWatts} W on this ride instead. `
  if (!hasStrap) {
    return (
      <p>
        <strong>No heart-rate strap paired.</strong> Without one, {instead}
        {openDevices && <LinkButton onClick={openDevices}>Pair a strap</LinkButton>}
      </p>
    )
  }
  if (maxHeartRateBpm !== undefined) return null
  return (
    <p>
      <strong>Ormelo needs your max heart rate first.</strong> Without it, {instead}
      {openYou && <LinkButton onClick={openYou}>Set your max heart rate</LinkButton>}
    </p>
  )
}
