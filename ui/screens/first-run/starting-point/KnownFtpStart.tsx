import { useState } from 'react'
import { typedFtpRange } from '#core/training/ftp/starting-ftp.ts'
import { DigitsField } from '../../../kit/form/DigitsField.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StageHeading } from '../stage/StageWords.tsx'
import { FtpGoalNote } from './FtpGoalNote.tsx'
import { FtpRangeBar } from './FtpRangeBar.tsx'
import { type RampTestDay, RampTestOffer } from './RampTestOffer.tsx'
import { StartPage } from './StartPage.tsx'
import { type DoorProps, rangeStart } from './starting-choice.ts'

const limits = { min: 50, max: 600 } as const

/** For a rider who knows their FTP. */
export function KnownFtpStart({ onDone, onBack, onChangeGoal, saving, error }: DoorProps) {
  const [watts, setWatts] = useState<number>()
  const [rampTest, setRampTest] = useState<RampTestDay>()
  const isValid = watts !== undefined && watts >= limits.min && watts <= limits.max
  const range = isValid ? typedFtpRange(watts) : undefined
  // with fewer digits the rider is still typing
  const isWrong = !isValid && watts !== undefined && watts >= 100
  return (
    <StartPage ftp={range?.setFrom}>
      <StageHeading focus={false}>Your FTP</StageHeading>
      <DigitsField label="FTP" unit="W" value={watts} autoFocus onChange={setWatts} />
      {isWrong && (
        <FormAlert>
          Type your FTP in watts, between {limits.min} and {limits.max}.
        </FormAlert>
      )}
      {range && (
        <>
          <FtpRangeBar label="Your FTP is likely" range={range} />
          <FtpGoalNote ftp={range.setFrom} onChangeGoal={onChangeGoal} />
          <RampTestOffer door="number" value={rampTest} onChange={setRampTest} />
        </>
      )}
      {error && <FormAlert>{error}</FormAlert>}
      <StageAnswers onBack={onBack}>
        <StagePrimaryButton
          loading={saving}
          disabled={!range}
          onClick={() => {
            if (range) onDone({ point: { ...rangeStart(range), source: 'rider', door: 'number' }, rampTest })
          }}
        >
          Next
        </StagePrimaryButton>
      </StageAnswers>
    </StartPage>
  )
}
