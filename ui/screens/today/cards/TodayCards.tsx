import { X } from 'lucide-react'
import { useState } from 'react'
import { instantOf } from '#core/base/days.ts'
import { Button } from '../../../kit/Button.tsx'
import { IconButton } from '../../../kit/IconButton.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import type { UsageRecording } from '../../../kit/usage/recording.ts'
import { useActivity } from '../../../kit/usage/recording.ts'
import { CardDrawing } from './CardDrawing.tsx'
import { TodayCardSheet } from './TodayCardSheet.tsx'
import styles from './TodayCards.module.css'
import { type TodayCardItem, todayCardKindWords } from './today-card.ts'
import { useSeenOnce } from './use-seen-once.ts'
import { useTodayCards } from './use-today-cards.ts'

/** One thing worth knowing, another every day. */
export function TodayCards({ random = Math.random }: { readonly random?: () => number }) {
  const { card, pickedAt, close } = useTodayCards(random)
  const [opened, setOpened] = useState<TodayCardItem>()
  const activity = useActivity()
  return (
    <>
      {card && (
        <CardView
          key={card.id}
          card={card}
          onMore={() => setOpened(card)}
          onClose={() => close(card)}
          onSeen={() => recordSeen(activity, card, pickedAt)}
        />
      )}
      {opened && <TodayCardSheet card={opened} onClose={() => setOpened(undefined)} />}
    </>
  )
}

/** The cards that each recorder has heard of: a rider who comes back to Today sees the same one again. */
const seen = new WeakMap<UsageRecording, Set<string>>()

function recordSeen(
  activity: UsageRecording,
  { id, kind }: TodayCardItem,
  pickedAt: number | undefined,
): void {
  const key = `${id} ${pickedAt}`
  const known = seen.get(activity) ?? new Set()
  seen.set(activity, known)
  if (known.has(key)) return
  known.add(key)
  activity.record({
    kind: 'seen',
    name: 'today-card',
    area: 'today-card',
    data: { id, cardKind: kind, ...(pickedAt === undefined ? {} : { pickedAt: instantOf(pickedAt) }) },
  })
}

interface CardViewProps {
  readonly card: TodayCardItem
  readonly onMore: () => void
  readonly onClose: () => void
  readonly onSeen: () => void
}

function CardView({ card, onMore, onClose, onSeen }: CardViewProps) {
  const { id, kind, title, line, picture } = card
  const seenRef = useSeenOnce(onSeen)
  return (
    <Surface
      as="section"
      ref={seenRef}
      aria-labelledby="today-card"
      className={styles.card}
      data-track-area="today-card"
      data-track-id={id}
    >
      <div className={styles.words}>
        <Text size="small" tone="quiet">
          {todayCardKindWords[kind]}
        </Text>
        <Text id="today-card" as="h2" size="heading">
          {title}
        </Text>
        <Text tone="soft">{line}</Text>
        <Button className={styles.more} data-track="read-more" onClick={onMore}>
          Read more
        </Button>
      </div>
      <CardDrawing picture={picture} />
      <IconButton
        label={`Close ${title}`}
        size="sm"
        variant="ghost"
        className={styles.close}
        data-track="dismiss"
        onClick={onClose}
      >
        <X size={16} aria-hidden="true" />
      </IconButton>
    </Surface>
  )
}
