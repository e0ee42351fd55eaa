import { type ReactNode, useEffect } from 'react'
import { weekdayName } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { Goal } from '#core/contract/records/goal-records.ts'
import { longestSetDayMinutes } from '#core/schedule/usual-week.ts'
import { eventReachWords } from '#core/words/event-reach.ts'
import type { FirstWeekProposal } from '#platform/schedule/first-week.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { FirstWeekObstacleLine } from '../../../parts/first-week/FirstWeekObstacleLine.tsx'
import {
  firstWeekDays,
  firstWeekTitle,
  laterTestText,
  reachedGoalText,
} from '../../../parts/first-week/first-week-words.ts'
import { ThenPlanLine } from '../../../parts/first-week/ThenPlanLine.tsx'
import { useFirstWeek } from '../../../parts/first-week/use-first-week.ts'
import { EventReachNote } from '../../../parts/goals/EventReachNote.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { ownRidingDays } from '../days/riding-days.ts'
import { WeekPicture } from '../days/WeekPicture.tsx'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { useFirstRunRecorder } from '../flow/use-first-run-recorder.ts'
import { useSetupCarry } from '../flow/use-setup-carry.ts'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageHeading, StageLead } from '../stage/StageWords.tsx'
import { FtpRangeBar } from '../starting-point/FtpRangeBar.tsx'
import { FirstWeekList } from './FirstWeekList.tsx'

/** Shows the rider their first week, and begins it when it looks right. */
export function FirstWeekStep({ next, go }: FirstRunStepProps) {
  const { onboarding, goals } = usePlatform()
  const { picksOwnRides } = useObservableValue(onboarding.state)
  const { main } = useObservableValue(goals.year)
  if (picksOwnRides) return <OwnRides onDone={next} />
  const goal = main?.kind === 'plan' ? undefined : main
  return <ProposedWeek key={goal?.id} goal={goal} next={next} go={go} />
}

function OwnRides({ onDone }: { readonly onDone: () => void }) {
  return (
    <WeekPage>
      <StageHeading>Your rides, day by day</StageHeading>
      <StageLead>
        Ormelo picks a ride for each of your riding days. If you want a plan later, set a goal.
      </StageLead>
      <StageAnswers>
        <StagePrimaryButton onClick={onDone}>Done</StagePrimaryButton>
      </StageAnswers>
    </WeekPage>
  )
}

interface ProposedWeekProps extends Pick<FirstRunStepProps, 'next' | 'go'> {
  readonly goal: Goal | undefined
}

function ProposedWeek({ goal, next, go }: ProposedWeekProps) {
  const { week, onboarding, goals } = usePlatform()
  const { reached } = useObservableValue(goals.year)
  const { door } = useObservableValue(onboarding.state)
  const record = useFirstRunRecorder()
  const today = useToday()
  const longest = longestSetDayMinutes(useObservableValue(week.week))
  const offer = useFirstWeek(goal)
  const { proposal, starting } = offer
  const event = goal?.kind === 'event' ? goal : undefined
  const reach = proposal && !proposal.obstacle && event && eventReachWords(event.eventHours, longest)
  const hours = event?.eventHours ?? null
  const hasReach = reach !== undefined
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each week that shows it
  useEffect(() => {
    if (hasReach) record('event-reach.shown', { hours, longestRideMinutes: longest })
  }, [hasReach])

  async function start(): Promise<void> {
    const started = await offer.start()
    if (!started) return
    record('plan.started', {
      plans: started.schedules.length,
      test: started.benchmarkDate !== undefined,
      reach: hasReach,
    })
    next()
  }

  const obstacle = proposal?.obstacle
  return (
    <WeekPage>
      <StageHeading>{firstWeekTitle(goal)}</StageHeading>
      {reached && <StageLead>{reachedGoalText(reached, today)}</StageLead>}
      {!proposal && !offer.error && <LoadingLine>Working out your week…</LoadingLine>}
      {obstacle && <FirstWeekObstacleLine obstacle={obstacle} />}
      {proposal && !obstacle && (
        <>
          <FirstWeekList days={firstWeekDays(proposal, today)} />
          {proposal.after && (
            <p>
              <ThenPlanLine after={proposal.after} today={today} explains={door === 'new'} />
            </p>
          )}
          {proposal.testAfter && <p>{laterTestText(proposal.testAfter, today)}</p>}
          <PowerNote proposal={proposal} today={today} />
        </>
      )}
      {reach && <EventReachNote reach={reach} onWhy={() => record('event-reach.why-opened', { hours })} />}
      {(offer.error ?? offer.startError) && <FormAlert>{offer.error ?? offer.startError}</FormAlert>}
      <StageAnswers>
        {offer.error ? (
          <StagePrimaryButton onClick={offer.retry}>Try again</StagePrimaryButton>
        ) : obstacle?.kind === 'tooFewDays' ? (
          <StagePrimaryButton onClick={() => go('days')}>Change days</StagePrimaryButton>
        ) : (
          <StagePrimaryButton
            loading={starting}
            disabled={!proposal || obstacle !== undefined}
            onClick={() => void start()}
          >
            Looks right
          </StagePrimaryButton>
        )}
        {obstacle ? (
          <Button variant="ghost" size="large" flush="start" onClick={() => void offer.pickOwn()}>
            I pick my own rides
          </Button>
        ) : (
          <Button variant="ghost" size="large" flush="start" disabled={starting} onClick={() => go('days')}>
            Change days
          </Button>
        )}
      </StageAnswers>
    </WeekPage>
  )
}

function WeekPage({ children }: { readonly children: ReactNode }) {
  const slots = useObservableValue(usePlatform().week.week)
  return (
    <StagePage carry={useSetupCarry()} picture={<WeekPicture days={ownRidingDays(slots)} />}>
      {children}
    </StagePage>
  )
}

/** What the power of these rides is worked out from. */
function PowerNote({ proposal, today }: { readonly proposal: FirstWeekProposal; readonly today: Day }) {
  const { onboarding, athlete } = usePlatform()
  const { door } = useObservableValue(onboarding.state)
  const { ftpWatts } = useObservableValue(athlete.settings)
  const { start, rides } = proposal
  if (door === 'new') {
    const next = rides.find(({ date, rampTest, watts }) => date > today && !rampTest && watts)
    return (
      <p>
        Ormelo sets the power for each ride from {ftpWatts}&nbsp;W
        {next && `, which makes ${weekdayName(next.date)}’s ${next.watts}\u00a0W`}.
      </p>
    )
  }
  if (!start) return null
  // the FTP may have moved out of the range it began in
  const range = {
    setFrom: ftpWatts,
    low: Math.min(start.low, ftpWatts),
    high: Math.max(start.high, ftpWatts),
  }
  return (
    <FtpRangeBar label={`Ormelo sets your rides from ${ftpWatts}\u00a0W. Your FTP is likely`} range={range} />
  )
}
