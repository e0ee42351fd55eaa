import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { KeyCap } from '../../../kit/KeyCap.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'
import { supportsRiding, usePlatform } from '../../../parts/services/use-platform.tsx'
import { StudiesList } from '../../../parts/why/StudiesList.tsx'
import styles from './TodayCards.module.css'
import { type KeyGroup, type TodayCardItem, todayCardKindWords } from './today-card.ts'

interface TodayCardSheetProps {
  readonly card: TodayCardItem
  readonly onClose: () => void
}

/** The long answer behind a card. */
export function TodayCardSheet({ card, onClose }: TodayCardSheetProps) {
  const { id, kind, title, line, paragraphs, keys = [] } = card
  const canRide = supportsRiding(usePlatform())
  return (
    <Dialog
      title={title}
      kicker={todayCardKindWords[kind]}
      size="sheet"
      trackAs="today-card"
      trackData={{ id, cardKind: kind }}
      onClose={onClose}
    >
      <Stack gap={4} className={styles.answer}>
        {keys.length === 0 && <Text size="lead">{line}</Text>}
        {paragraphs.map(({ text, study }) => (
          <div key={text}>
            <p>{text}</p>
            {study && <StudiesList studies={[study]} />}
          </div>
        ))}
        {keys
          .filter(({ needs }) => !needs || canRide)
          .map((group) => (
            <Keys key={group.where} {...group} />
          ))}
      </Stack>
    </Dialog>
  )
}

function Keys({ where, rows }: KeyGroup) {
  return (
    <section aria-label={where}>
      <h3 className={styles.where}>{where}</h3>
      <dl className={styles.keys}>
        {rows.map(({ keys, does }) => (
          <div key={does}>
            <dt>
              {keys.map((key) => (
                <KeyCap key={key} readable onTouch>
                  {key}
                </KeyCap>
              ))}
            </dt>
            <dd>{does}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
