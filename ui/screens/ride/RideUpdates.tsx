import type { TrainerState } from '#core/devices/records.ts'
import { Button } from '../../kit/Button.tsx'
import { LiveRegion } from '../../kit/LiveRegion.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { usePlatform, useRidingPlatform } from '../../parts/services/use-platform.tsx'
import { BluetoothBanner } from '../devices/index.ts'
import { DisconnectedNotice } from './DisconnectedNotice.tsx'
import { givenUpDevices, stallQuestionWords } from './ride-device-words.ts'
import type { RideDevices } from './use-ride-devices.ts'

/** What comes up during a ride and wants an answer. */
export function RideUpdates(props: { readonly devices: RideDevices; readonly onOpenDevices: () => void }) {
  const { devices, onOpenDevices } = props
  return (
    <LiveRegion label="Ride updates" placement="top">
      <BluetoothBanner state={devices.adapter} info={usePlatform().info} scanButton="Devices" />
      <DisconnectedNotice
        lost={givenUpDevices(devices.adapter, devices.paired)}
        onOpenDevices={onOpenDevices}
      />
      <StallQuestion question={devices.trainer.stallQuestion} />
    </LiveRegion>
  )
}

function StallQuestion({ question }: { readonly question: TrainerState['stallQuestion'] }) {
  const { devices } = useRidingPlatform()
  const operations = useOperations()
  const failure = operations.errorOf('stallAnswer')
  const answer = (release: boolean) =>
    operations.run(
      { key: 'stallAnswer', operation: 'answerStallRelease', failure: 'Couldn’t save your answer' },
      () => devices.setStallRelease(release),
    )
  const isPending = operations.isPending('stallAnswer')
  return (
    <>
      {question && (
        <Notice
          title={stallQuestionWords[question].title}
          action={
            <>
              <Button disabled={isPending} onClick={() => answer(false)}>
                {stallQuestionWords[question].no}
              </Button>
              <Button variant="primary" disabled={isPending} onClick={() => answer(true)}>
                Yes
              </Button>
            </>
          }
        />
      )}
      {failure && (
        <Notice tone="error" onDismiss={() => operations.dismiss('stallAnswer')}>
          {failure}
        </Notice>
      )}
    </>
  )
}
