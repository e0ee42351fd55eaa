/*
 * Shows the felt questions while a ride ends and is saved. The ride decides what is asked and
 * which effort was expected, and one answers hook holds what the rider gives and feeds both the
 * questions and the line about keeping. Until the phase is 'saved' there is nothing to save to, so
 * answers wait in the hook and an effect sends them once the ride is there.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'
import { Surface } from '../../../kit/Surface.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import { WhyNote } from '../../../parts/why/WhyNote.tsx'
import { rideKeepsWhy } from '../../../parts/why/why-notes.ts'
import { feltQuestionsOf } from '../review/review-facts.ts'
import { FeltKept } from './FeltKept.tsx'
import { FeltQuestions } from './FeltQuestions.tsx'
import { useFeltAnswers } from './use-felt-answers.ts'

/** Asks how a ride felt that has just ended, also while it is still being saved. */
export function FeltAfterRide(props: {
  readonly ride: RideWithSamples
  readonly phase: RideSnapshot['phase']
}) {
  const { ride, phase } = props
  const { rides } = usePlatform()
  const [isExplained, setExplained] = useState(false)
  const { expectedRpe, ...asked } = useMemo(() => feltQuestionsOf(ride), [ride])
  const answers = useFeltAnswers({
    later: false,
    expectedRpe,
    save: phase === 'saved' ? (response) => rides.setResponse(ride.id, response) : undefined,
  })
  // The hook makes a new retry on each render, so as a dependency it would save again after every
  // render. Reading it through an effect event leaves the phase as the only trigger. With no
  // answer given, retry does nothing.
  const keepEarlierAnswers = useEffectEvent(answers.retry)
  useEffect(() => {
    if (phase === 'saved') keepEarlierAnswers()
  }, [phase])
  // Without a save function the hook reports 'failed' as soon as an answer is given. During
  // 'ending' that answer is only waiting, so the status is shown as 'idle'.
  return (
    <Surface
      as="section"
      title="How it felt"
      titleAside={<WhyButton label="Why? What Ormelo keeps" onClick={() => setExplained(true)} />}
    >
      <FeltQuestions
        {...asked}
        response={answers.response}
        expectedRpe={expectedRpe}
        onAnswer={answers.answer}
      />
      <FeltKept
        answers={phase === 'ending' ? { ...answers, status: 'idle' } : answers}
        advice="Leave now and add them later when you open the ride."
      />
      {isExplained && <WhyNote words={rideKeepsWhy} onClose={() => setExplained(false)} />}
    </Surface>
  )
}
