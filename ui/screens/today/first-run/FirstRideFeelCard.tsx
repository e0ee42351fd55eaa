import { useEffect, useState } from 'react'
import { appSettings, type StartChange } from '#core/contract/settings/app-settings.ts'
import { takeLowerStart } from '#platform/rider/first-feel.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Group } from '../../../kit/Group.tsx'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { Text } from '../../../kit/Text.tsx'
import { usePairedDevices } from '../../../parts/services/use-devices.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useStartRide } from '../../../parts/services/use-start-ride.ts'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import { WhyDialog } from '../../../parts/why/WhyDialog.tsx'
import { calibrationKind, useCalibration } from '../../devices/index.ts'
import styles from './FirstRunNotes.module.css'

interface FirstRideFeelCardProps {
  readonly waiting: StartChange
  /** Told whether it shows. */
  readonly onAsking: (isAsking: boolean) => void
}

/** The calibration that the rider put off after a hard first ride, and then the lower FTP that waited for it. */
export function FirstRideFeelCard({ waiting, onAsking }: FirstRideFeelCardProps) {
  const services = usePlatform()
  const clock = useClock()
  const canRide = useStartRide() !== undefined
  const trainer = usePairedDevices().find((device) => calibrationKind(device) === 'spinDown')
  const { run, isPending, errorOf } = useOperations<'waiting'>()
  const [calibrated, setCalibrated] = useState(false)
  const [answered, setAnswered] = useState(false)
  const [why, setWhy] = useState(false)
  const calibration = useCalibration((isDone) => {
    if (isDone) setCalibrated(true)
  })
  const from = waiting.from.setFrom
  const to = waiting.to.setFrom
  const busy = isPending('waiting')
  const answer = async (operation: string, failure: string, work: () => Promise<unknown>) => {
    if ((await run({ key: 'waiting', operation, failure }, work)).ok) setAnswered(true)
  }
  const yes = () =>
    void answer('setStartingPoint', 'Couldn’t change the number', () =>
      takeLowerStart(services, waiting, clock.now()),
    )
  const letGo = () =>
    void answer('letGo', 'Couldn’t save that', () =>
      services.storage.setSetting(appSettings.feelWaiting, undefined),
    )

  const isAsking = !answered && canRide && (trainer !== undefined || calibrated)
  useEffect(() => {
    onAsking(isAsking)
    return () => onAsking(false)
  }, [isAsking, onAsking])

  if (!isAsking) return null
  const title = calibrated ? 'Start your rides a little easier?' : 'Calibrate your trainer now?'
  return (
    <Group aria-label={calibrated ? 'Start your rides a little easier' : 'Calibrate'} className={styles.card}>
      <Text as="h2" size="heading">
        {title}
      </Text>
      <p>
        {calibrated
          ? `Ormelo would set your rides from ${to} W instead of ${from} W.`
          : 'It takes about a minute, while the trainer is warm.'}
      </p>
      <Row wrap>
        {calibrated ? (
          <Button variant="primary" size="large" disabled={busy} onClick={yes}>
            Yes
          </Button>
        ) : (
          <Button size="large" onClick={() => trainer && calibration.start(trainer)}>
            Calibrate
          </Button>
        )}
        <Button variant="ghost" size="large" disabled={busy} onClick={letGo}>
          Not now
        </Button>
        <WhyButton onClick={() => setWhy(true)} />
      </Row>
      {errorOf('waiting') && <FormAlert>{errorOf('waiting')}</FormAlert>}
      {why && (
        <WhyDialog
          title={calibrated ? 'Why start a little easier' : 'Why calibrate now'}
          onClose={() => setWhy(false)}
        >
          {calibrated ? (
            <>
              <p>
                Your first ride felt hard, so your FTP, the power you could hold for about an hour, may be
                lower than {from} W. Ormelo works out the power for every ride from that number.
              </p>
              <p>
                Yes: your rides are set from {to} W. Not now: they stay at {from} W.
              </p>
            </>
          ) : (
            <>
              <p>
                Your first ride felt hard. A trainer that reads power wrong can make an easy ride feel hard,
                so Ormelo checks the trainer before suggesting easier rides.
              </p>
              <p>It takes about a minute: you pedal up to speed, then stop.</p>
            </>
          )}
        </WhyDialog>
      )}
      {calibration.dialog}
    </Group>
  )
}
