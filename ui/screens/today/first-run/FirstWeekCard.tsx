import { useEffect, useId } from 'react'
import { longestSetDayMinutes } from '#core/schedule/usual-week.ts'
import { eventReachWords } from '#core/words/event-reach.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { Row } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'
import { useActionRecorder } from '../../../kit/usage/use-recorders.ts'
import { FirstWeekObstacleLine } from '../../../parts/first-week/FirstWeekObstacleLine.tsx'
import { firstWeekTitle, laterTestText, reachedGoalText } from '../../../parts/first-week/first-week-words.ts'
import { ThenPlanLine } from '../../../parts/first-week/ThenPlanLine.tsx'
import { useFirstWeek } from '../../../parts/first-week/use-first-week.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { AppNote } from '../../../parts/theme/AppNote.tsx'
import { useWay } from '../../../parts/way/way.ts'
import type { WeekStripDay } from '../week/week-strip-days.ts'
import { firstWeekStripDays } from './first-week-preview.ts'

/** How far the rider's answer has come. */
export interface FirstWeekSteps {
  /** From the answer until what it led to is shown. */
  readonly isStarting: boolean
  readonly onStep: (step: 'starting' | 'failed' | 'started') => void
}

interface FirstWeekCardProps {
  /** Something else is asked in its place. The week is worked out all the same, to be there after that. */
  readonly suppressed: boolean
  /** What the week's strip is to show; nothing for the week as it is. */
  readonly onPreview: (days: readonly WeekStripDay[] | undefined) => void
  readonly question: FirstWeekSteps
  /** The plan is on the calendar, and what was ridden today counts for it. */
  readonly onStarted: () => Promise<void>
}

/** "Looks right" starts the plan whose first week the strip shows. */
export function FirstWeekCard(props: FirstWeekCardProps) {
  const { suppressed, onPreview, question, onStarted } = props
  const { isStarting, onStep } = question
  const { goals, week } = usePlatform()
  const record = useActionRecorder()
  const today = useToday()
  const headingId = useId()
  const { main, reached } = useObservableValue(goals.year)
  const changeDays = useWay().to({ screen: 'firstRun', step: 'days' })
  // a plan that has just begun may be the goal now
  const offer = useFirstWeek(main?.kind === 'plan' ? undefined : main)
  const { proposal, error, startError } = offer
  useEffect(() => {
    onPreview(!suppressed && proposal && !proposal.obstacle ? firstWeekStripDays(proposal, today) : undefined)
    return () => onPreview(undefined)
  }, [suppressed, proposal, today, onPreview])

  async function start(): Promise<void> {
    onStep('starting')
    const started = await offer.start()
    if (!started) return onStep('failed')
    const hours = main?.kind === 'event' ? main.eventHours : undefined
    record(
      'plan.started',
      {
        plans: started.schedules.length,
        test: started.benchmarkDate !== undefined,
        reach: eventReachWords(hours, longestSetDayMinutes(week.week.get())) !== undefined,
        look: 'stage',
      },
      'first-run',
    )
    await onStarted()
    onStep('started')
  }

  if (suppressed) return null
  const obstacle = proposal?.obstacle
  return (
    <AppNote
      card
      when="Today"
      label="Ormelo’s question about your first week"
      actions={
        <Row wrap role="group" aria-labelledby={headingId}>
          {error && (
            <Button size="large" onClick={offer.retry}>
              Try again
            </Button>
          )}
          {proposal && !obstacle && (
            <Button variant="primary" size="large" loading={isStarting} onClick={() => void start()}>
              Looks right
            </Button>
          )}
          {proposal && changeDays && (
            <Button size="large" disabled={isStarting} onClick={changeDays}>
              Change days
            </Button>
          )}
          {proposal && (
            <Button variant="ghost" size="large" disabled={isStarting} onClick={() => void offer.pickOwn()}>
              I pick my own rides
            </Button>
          )}
        </Row>
      }
    >
      <Text as="h2" size="heading" id={headingId}>
        {firstWeekTitle(main)}
      </Text>
      {reached && <p>{reachedGoalText(reached, today)}</p>}
      {!proposal && !error && <p role="status">Working out your week…</p>}
      {obstacle && <FirstWeekObstacleLine obstacle={obstacle} />}
      {proposal?.after && !obstacle && (
        <p>
          <ThenPlanLine after={proposal.after} today={today} />
        </p>
      )}
      {proposal?.testAfter && <p>{laterTestText(proposal.testAfter, today)}</p>}
      {(error ?? startError) && <FormAlert>{error ?? startError}</FormAlert>}
    </AppNote>
  )
}
