import { type ReactNode, useId } from 'react'
import { weekSummaryText } from '#core/words/usual-week.ts'
import { Button } from '../../kit/Button.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Stack } from '../../kit/Layout.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useWay } from '../../parts/way/way.ts'
import styles from './ScheduleCard.module.css'

/** The rider's usual week in a sentence, with the way to it. */
export function ScheduleCard() {
  const { week } = usePlatform()
  const openYourWeek = useWay().to({ screen: 'yourWeek' })
  const slots = useObservableValue(week.week)
  const loaded = useObservableValue(week.loaded)
  const wakeOffset = useObservableValue(week.wakeOffsetMinutes)
  const error = useObservableValue(week.loadError)

  const words = loaded ? weekSummaryText(slots, wakeOffset) : 'Loading…'
  const button = slots.length > 0 ? 'Edit ›' : 'Set it up ›'
  return (
    <Surface as="section" title="Your schedule" titleId="you-schedule">
      <Stack gap={4}>
        <WordsWithButton
          labelledBy="you-schedule"
          words={error ? 'Couldn’t be read.' : words}
          button={error || !loaded ? 'Open ›' : button}
          onOpen={openYourWeek}
        />
        {error && (
          <Notice tone="error" title="Couldn’t load your schedule" onRetry={() => void week.reload()}>
            {error}
          </Notice>
        )}
      </Stack>
    </Surface>
  )
}

interface WordsWithButtonProps {
  /** The id of the card's title. */
  readonly labelledBy: string
  readonly words: ReactNode
  readonly button: string
  readonly onOpen: (() => void) | undefined
}

function WordsWithButton({ labelledBy, words, button, onOpen }: WordsWithButtonProps) {
  const id = useId()
  return (
    <div className={styles.row}>
      <p id={`${id}words`}>{words}</p>
      <Button
        id={`${id}button`}
        aria-labelledby={`${id}button ${labelledBy}`}
        aria-describedby={`${id}words`}
        onClick={onOpen}
      >
        {button}
      </Button>
    </div>
  )
}
