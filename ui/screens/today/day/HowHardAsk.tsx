import type { Ride } from '#core/contract/records/ride-records.ts'
import { Group } from '../../../kit/Group.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Text } from '../../../kit/Text.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useFeltAnswers } from '../../rides/index.ts'
import styles from './HowHardAsk.module.css'

const levels = [1, 2, 3, 4, 5] as const

/** Asks how hard a ride felt, in one tap. */
export function HowHardAsk({ ride }: { readonly ride: Ride }) {
  const { rides } = usePlatform()
  const { response, status, answer, retry } = useFeltAnswers({
    known: ride.response,
    later: true,
    save: (given) => rides.setResponse(ride.id, given),
  })
  return (
    <Group aria-label="How hard did it feel?" className={styles.ask}>
      <Text size="small" tone="soft" aria-hidden="true">
        How hard did it feel?
      </Text>
      <div className={styles.levels}>
        {levels.map((level) => (
          <button
            key={level}
            type="button"
            className={styles.level}
            aria-label={`${level} of 5`}
            aria-pressed={response?.rpe === level}
            data-track="how-hard"
            data-track-id={level}
            onClick={() => answer({ rpe: level })}
          >
            {level}
          </button>
        ))}
      </div>
      <p role="status" className={styles.below}>
        {status === 'idle' && (
          <span aria-hidden="true" className={styles.ends}>
            <span>1, very easy</span>
            <span>5, all you had</span>
          </span>
        )}
        {status === 'failed' && (
          <>
            Couldn’t keep your answer. <LinkButton onClick={retry}>Try again</LinkButton>
          </>
        )}
        {status === 'kept' && `You said ${response?.rpe} of 5.`}
      </p>
    </Group>
  )
}
