import type { Day } from '#core/base/days.ts'
import type { PairedDevice } from '#core/devices/records.ts'
import type { BendsQuestion } from '#core/schedule/occasions/occasion.ts'
import { calibrateQuestion } from '#core/words/changes/change-questions.ts'
import { CalibrateCard } from '../../../parts/coaching/index.ts'
import { usePairedDevices } from '../../../parts/services/use-devices.ts'
import { calibrationKind } from '../../devices/index.ts'
import type { PlanAnswers } from './use-plan-answers.ts'

interface CalibrateQuestionProps {
  readonly asked: BendsQuestion
  readonly answers: PlanAnswers
  readonly today: Day
  readonly canRide: boolean
  /** Without a device there is one to pair first. */
  readonly onCalibrate: (device: PairedDevice | undefined) => void
}

/** Wants the trainer calibrated before rides that feel different may change the plan. */
export function CalibrateQuestion({ asked, answers, today, canRide, onCalibrate }: CalibrateQuestionProps) {
  const device = useCalibratable()
  const { pending, error } = answers
  const answer = async (given: 'yes' | 'not_now') => {
    if ((await answers.answerCalibration(asked, given)) && given === 'yes') onCalibrate(device)
  }
  return (
    <CalibrateCard
      {...calibrateQuestion(asked, today, canRide)}
      canCalibrate={canRide}
      calibrateLabel={device ? 'Calibrate' : 'Pair your trainer…'}
      pending={pending === 'yes' ? 'calibrate' : pending === 'not_now' ? 'not_now' : undefined}
      error={error && `${error.replace(/\.$/, '')}. Try again.`}
      onCalibrate={() => void answer('yes')}
      onNotNow={() => void answer('not_now')}
    />
  )
}

/** The device to calibrate: a trainer that can spin down rather than a power meter. */
function useCalibratable(): PairedDevice | undefined {
  const paired = usePairedDevices()
  return (
    paired.find((device) => calibrationKind(device) === 'spinDown') ??
    paired.find((device) => calibrationKind(device) === 'zeroOffset')
  )
}
