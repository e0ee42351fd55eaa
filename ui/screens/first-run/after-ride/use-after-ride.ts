import { type ReactNode, useState } from 'react'
import { weekdayName } from '#core/base/day-words.ts'
import { instantOf } from '#core/base/days.ts'
import { orLog } from '#core/base/or-log.ts'
import { appSettings, type EasierOnce, type StartChange } from '#core/contract/settings/app-settings.ts'
import { calibrationCheckFor } from '#core/devices/device-roles.ts'
import { firstFeelFtpProposal, firstFeelMethod } from '#core/training/ftp/first-feel-ftp.ts'
import { mergeRideResponse } from '#core/training/rides/ride-response.ts'
import { takeLowerStart, undoLowerStart } from '#platform/rider/first-feel.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePairedDevices } from '../../../parts/services/use-devices.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useCalibration } from '../../devices/index.ts'
import { useFirstRunRecorder } from '../flow/use-first-run-recorder.ts'
import { type AfterRideAnswer, type AfterRideCard, afterRideState } from './after-ride-state.ts'
import type { ReadFirstRide } from './read-first-ride.ts'

export interface AfterRide {
  readonly feel: number | undefined
  readonly card: AfterRideCard
  /** The questions are answered. */
  readonly canGoOn: boolean
  readonly busy: boolean
  readonly error: string | undefined
  readonly rate: (feel: number) => void
  readonly calibrate: () => void
  readonly notNow: () => void
  readonly yes: () => void
  readonly undo: () => void
  /** Nothing without a next ride. */
  readonly easeNext: (() => void) | undefined
  readonly dialog: ReactNode
}

/** How the first ride felt, and what follows from it for the rider's FTP. */
export function useAfterRide({ ride, start, next, ...stored }: ReadFirstRide): AfterRide {
  const services = usePlatform()
  const { athlete, onboarding, rides, storage } = services
  const clock = useClock()
  const record = useFirstRunRecorder()
  const { run, isPending, errorOf } = useOperations<'feel' | 'start'>()
  const { ftpWatts } = useObservableValue(athlete.settings)
  const { door } = useObservableValue(onboarding.state)
  const trainer = usePairedDevices().find(({ capabilities }) => capabilities.trainer)
  const [feel, setFeel] = useState(ride.response?.rpe)
  const [change, setChange] = useState<StartChange | undefined>(stored.change)
  const [easier, setEasier] = useState<EasierOnce | undefined>(stored.easier)
  const [answered, setAnswered] = useState<AfterRideAnswer>(
    stored.change ? 'yes' : stored.easier ? 'easier' : 'none',
  )

  // an FTP that was set since stands for itself
  const taken = change?.to.setFrom === ftpWatts ? change : undefined
  const setFrom = taken?.from.setFrom ?? ftpWatts
  const known = taken?.from ?? (start?.setFrom === setFrom ? start : undefined)
  const range = known ?? { low: setFrom, high: setFrom }
  const proposalFor = (felt: number | undefined) =>
    felt === undefined || ride.test ? undefined : firstFeelFtpProposal({ door, feel: felt, setFrom, range })
  const proposal = proposalFor(feel)
  const check = trainer
    ? calibrationCheckFor(
        {
          supportsSpinDown: trainer.capabilities.trainer?.spinDown ?? false,
          ...(trainer.calibratedAt ? { calibratedAt: trainer.calibratedAt } : {}),
        },
        clock.now(),
      )
    : 'passed'
  const easierWatts =
    easier && next?.date === easier.date && next.watts ? Math.round(next.watts * easier.scale) : undefined
  const card = afterRideState({
    feel,
    proposal,
    check,
    answered,
    setFrom,
    change: taken && { from: taken.from.setFrom, to: taken.to.setFrom },
    nextDay: next && weekdayName(next.date),
    easier: easier && { day: weekdayName(easier.date), watts: easierWatts },
  })

  const recordProposal = (to: number) =>
    record('first-start.proposed', { direction: 'lower', from: setFrom, to, door: door ?? null })
  const act = async (operation: string, failure: string, work: () => Promise<unknown>) =>
    (await run({ key: 'start', operation, failure }, work)).ok

  const calibration = useCalibration((isDone) => {
    record(isDone ? 'calibration.finished' : 'calibration.failed', { from: card.kind })
    if (!isDone) return
    setAnswered(card.kind === 'offer' ? 'offerDone' : 'calibrated')
    if (card.kind !== 'checkFirst' || !proposal) return
    record('calibration-check', { result: 'calibrated', wattsMoved: null, door: door ?? null })
    recordProposal(proposal.to)
  })

  /** Both sides of the lower FTP that is proposed. */
  const startChange = (): Pick<StartChange, 'from' | 'to'> | undefined =>
    proposal && {
      from: known ?? { ...range, setFrom, source: 'rider', method: 'start.v1' },
      to: {
        setFrom: proposal.to,
        low: proposal.range.low,
        high: proposal.range.high,
        source: 'rider',
        method: firstFeelMethod,
      },
    }

  return {
    feel,
    card,
    canGoOn: feel !== undefined && card.kind !== 'checkFirst' && card.kind !== 'proposal',
    busy: isPending('start'),
    error: errorOf('feel') ?? errorOf('start'),
    dialog: calibration.dialog,

    rate(felt) {
      setFeel(felt)
      if (answered !== 'yes' && answered !== 'easier') setAnswered('none')
      record('ride.first-feel', { feel: felt, door: door ?? null })
      const lower = taken ? undefined : proposalFor(felt)
      if (lower) {
        const result = check === 'passed' ? 'passed' : 'asked'
        record('calibration-check', { result, door: door ?? null })
        if (check === 'passed') recordProposal(lower.to)
      }
      void orLog(
        onboarding.keepRunAnswers({ feelAnswer: felt }),
        '[first run] could not keep how the first ride felt',
      )
      const spec = { key: 'feel', operation: 'setResponse', failure: 'Couldn’t keep your answer' } as const
      void run(spec, () =>
        rides.setResponse(
          ride.id,
          mergeRideResponse(ride.response, { rpe: felt }, { now: instantOf(clock.now()), later: false }),
        ),
      )
    },

    calibrate() {
      if (!trainer) return
      record('calibration.started', { from: card.kind })
      calibration.start(trainer)
    },

    notNow() {
      if (card.kind === 'offer') {
        record('calibration.offered', { answer: 'not_now' })
        setAnswered('offerDone')
        return
      }
      const lower = startChange()
      const waits = card.kind === 'checkFirst' && lower
      if (waits) {
        record('calibration-check', { result: 'declined', door: door ?? null })
        record('first-start.held', { why: 'calibration' })
      } else {
        record('first-start.answered', { answer: 'not_now' })
      }
      setAnswered(waits ? 'calibrationDeclined' : 'no')
      void orLog(
        // Today asks again after the next ride
        storage.setSetting(
          appSettings.feelWaiting,
          waits ? { ...lower, at: instantOf(clock.now()) } : undefined,
        ),
        '[first run] could not keep the answer about the FTP',
      )
    },

    async yes() {
      const lower = startChange()
      if (!lower) return
      const isTaken = await act('setStartingPoint', 'Couldn’t change the number', async () => {
        setChange(await takeLowerStart(services, lower, clock.now()))
      })
      if (!isTaken) return
      record('first-start.answered', { answer: 'yes', from: lower.from.setFrom, to: lower.to.setFrom })
      setAnswered('yes')
    },

    async undo() {
      const failure = 'Couldn’t put it back'
      if (card.kind === 'easierOnce') {
        const isBack = await act('undoEasier', failure, () =>
          storage.setSetting(appSettings.easierOnce, undefined),
        )
        if (isBack) setAnswered('calibrationDeclined')
        return
      }
      if (!taken || !(await act('undoStart', failure, () => undoLowerStart(services, taken)))) return
      record('first-start.undone', { to: taken.from.setFrom })
      setChange(undefined)
      setAnswered('no')
    },

    easeNext:
      next &&
      (async () => {
        if (!proposal) return
        const once = { date: next.date, scale: proposal.scale }
        const isKept = await act('easierOnce', 'Couldn’t make it easier', () =>
          storage.setSetting(appSettings.easierOnce, once),
        )
        if (!isKept) return
        record('first-start.easier-once', { date: next.date })
        setEasier(once)
        setAnswered('easier')
      }),
  }
}
