import { feelWords } from '#core/training/rides/ride-feel.ts'
import { capitalize } from '#core/words/phrases.ts'
import { Button } from '../../kit/Button.tsx'
import { Group } from '../../kit/Group.tsx'
import styles from './EffortQuestion.module.css'

/** Asked in the easy minute after the last stage of a heart-rate test. */
export function EffortQuestion({ onAnswer }: { readonly onAnswer: (effort: number) => void }) {
  return (
    <Group aria-label="How hard was stage 3?" className={styles.question}>
      <p className={styles.words}>How hard was stage 3?</p>
      {feelWords.map((word, index) => (
        <Button key={word} size="large" onClick={() => onAnswer(index + 1)}>
          {capitalize(word.replace('_', ' '))}
        </Button>
      ))}
    </Group>
  )
}
