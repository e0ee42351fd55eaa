/*
 * Asks for the rider's answers as soon as a ride has ended, even before it is stored. Answers go
 * through useFeltAnswers, whose save is refused until the phase is "saved"; reaching that phase
 * triggers a retry, so that earlier answers can be kept without another tap. The status then shows
 * either a confirmation or a way to try again.
 */
import { Check } from 'lucide-react'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import type { RideWithSamples } from '#core/contract/ride-records.ts'
import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'
import { Button } from '../../kit/Button.tsx'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { WhyButton } from '../../kit/why/WhyButton.tsx'
import { WhyNote } from '../../kit/why/WhyNote.tsx'
import { rideKeepsWhy } from '../../kit/why/why-notes.ts'
import { feltQuestionsOf } from '../review/ride-facts.ts'
import styles from './FeltPanel.module.css'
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
  // expectedRpe is taken out because the answers hook needs it as well as the questions; the rest
  // goes to the questions unchanged.
  const { expectedRpe, ...asked } = useMemo(() => feltQuestionsOf(ride), [ride])
  const { response, status, answer, retry } = useFeltAnswers({
    later: false,
    expectedRpe,
    save: async (answers) => {
      // Throwing rejects the save, so an early answer cannot count as kept while its ride has no
      // stored record.
      if (phase !== 'saved') throw new Error('The ride is not saved yet.')
      await rides.setResponse(ride.id, answers)
    },
  })
  // An effect event uses the retry of the latest render without being a dependency, so the effect
  // runs when the phase changes and not whenever retry is a new function. It also runs on mount if
  // the ride is already saved.
  const keepEarlierAnswers = useEffectEvent(retry)
  useEffect(() => {
    if (phase === 'saved') keepEarlierAnswers()
  }, [phase])
  return (
    <Surface
      as="section"
      title="How it felt"
      titleAside={<WhyButton label="Why? What Ormelo keeps" onClick={() => setExplained(true)} />}
    >
      <FeltQuestions {...asked} response={response} expectedRpe={expectedRpe} onAnswer={answer} />
      <p role="status" className={styles.kept}>
        {status === 'failed' && phase !== 'ending' && (
          <>
            Couldn’t keep your answers. Try again. Leave now and add them later when you open the ride.
            <Button variant="ghost" onClick={retry}>
              Try again
            </Button>
          </>
        )}
        {status === 'kept' && (
          <>
            <Check size={16} aria-hidden="true" /> Kept.
          </>
        )}
      </p>
      {isExplained && <WhyNote words={rideKeepsWhy} onClose={() => setExplained(false)} />}
    </Surface>
  )
}
