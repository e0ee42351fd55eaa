import { useState } from 'react'
import { roundToFive } from '#core/training/ftp/ftp-proposal.ts'
import { easyRidePct, type NewRiderAnswers, newRiderFtp } from '#core/training/ftp/starting-ftp.ts'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StageFine, StageHeading } from '../stage/StageWords.tsx'
import { FtpGoalNote } from './FtpGoalNote.tsx'
import { FtpRangeBar } from './FtpRangeBar.tsx'
import styles from './NewRiderStart.module.css'
import { type RampTestDay, RampTestOffer } from './RampTestOffer.tsx'
import { StartPage } from './StartPage.tsx'
import { type DoorProps, rangeStart } from './starting-choice.ts'

type Hours = NewRiderAnswers['hoursNow']

const lastRegularOptions = [
  { value: 'never', label: 'Never' },
  { value: 'years', label: 'Years ago' },
  { value: 'months', label: 'Months ago' },
  { value: 'weeks', label: 'In the last few weeks' },
] as const
const hoursOptions: readonly { readonly value: Hours; readonly label: string }[] = [
  { value: 'under_1', label: 'Under 1' },
  { value: '1_3', label: '1 to 3' },
  { value: '3_5', label: '3 to 5' },
  { value: 'more', label: 'More' },
]

/** For a rider without a number: a careful guess from how much they ride. */
export function NewRiderStart({ onDone, onBack, onChangeGoal, saving, error }: DoorProps) {
  const [lastRegular, setLastRegular] = useState<NewRiderAnswers['lastRegular']>()
  const [hoursThen, setHoursThen] = useState<Hours>()
  const [hoursNow, setHoursNow] = useState<Hours>()
  const [rampTest, setRampTest] = useState<RampTestDay>()
  const [showsRange, setShowsRange] = useState(false)
  const rodeBefore = lastRegular !== undefined && lastRegular !== 'never'
  const newRider = completeAnswers(lastRegular, rodeBefore ? hoursThen : undefined, hoursNow)
  const range = newRider && newRiderFtp(newRider)
  return (
    <StartPage ftp={range?.setFrom}>
      <StageHeading>A careful starting point</StageHeading>
      <RadioChoice
        label="When did you last ride regularly?"
        options={lastRegularOptions}
        value={lastRegular}
        track="goal-option"
        onChange={setLastRegular}
      />
      {rodeBefore && (
        <RadioChoice
          label="Back then, about how many hours a week did you ride?"
          options={hoursOptions}
          value={hoursThen}
          track="goal-option"
          onChange={setHoursThen}
        />
      )}
      {lastRegular && (
        <RadioChoice
          label={rodeBefore ? 'And now?' : 'About how many hours a week do you ride now?'}
          options={hoursOptions}
          value={hoursNow}
          track="goal-option"
          onChange={setHoursNow}
        />
      )}
      {range && (
        <>
          <div role="status" className={styles.result}>
            <p>Ormelo sets your rides from</p>
            <p className={styles.figure}>
              {range.setFrom}
              <small> W</small>
            </p>
            <StageFine>
              {powerWords(range.setFrom, rampTest)} Your FTP is probably {range.setFrom} W or more, and
              starting here keeps the first rides easy.{' '}
              <LinkButton aria-expanded={showsRange} onClick={() => setShowsRange(!showsRange)}>
                See the range
              </LinkButton>
            </StageFine>
          </div>
          {showsRange && <FtpRangeBar label="Your FTP is likely" range={range} />}
          <FtpGoalNote ftp={range.setFrom} onChangeGoal={onChangeGoal} />
          <RampTestOffer door="new" value={rampTest} onChange={setRampTest} />
        </>
      )}
      {error && <FormAlert>{error}</FormAlert>}
      <StageAnswers onBack={onBack}>
        <StagePrimaryButton
          loading={saving}
          disabled={!range}
          onClick={() => {
            if (!range) return
            onDone({ point: { ...rangeStart(range), source: 'formula', door: 'new' }, rampTest, newRider })
          }}
        >
          Next
        </StagePrimaryButton>
      </StageAnswers>
    </StartPage>
  )
}

function completeAnswers(
  lastRegular: NewRiderAnswers['lastRegular'] | undefined,
  hoursThen: Hours | undefined,
  hoursNow: Hours | undefined,
): NewRiderAnswers | undefined {
  if (!lastRegular || !hoursNow) return undefined
  if (lastRegular === 'never') return { lastRegular, hoursNow }
  return hoursThen && { lastRegular, hoursThen, hoursNow }
}

function powerWords(setFrom: number, rampTest: RampTestDay | undefined): string {
  return rampTest === 'today'
    ? 'Ormelo sets the power for every ride from it.'
    : `Ormelo sets the power for every ride from it, so your first ride, an easy one, is ${easyRideWatts(setFrom)} W.`
}

function easyRideWatts(ftpWatts: number): number {
  return roundToFive((ftpWatts * easyRidePct) / 100)
}
