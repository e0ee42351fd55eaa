import { useState } from 'react'
import { feelWords } from '#core/training/rides/ride-feel.ts'
import { rpeWord } from '#core/words/felt.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StageHeading } from '../stage/StageWords.tsx'
import styles from './AfterRideQuestions.module.css'
import { AfterRideWhy } from './AfterRideWhy.tsx'
import type { AfterRideCard } from './after-ride-state.ts'
import { describeFirstRide } from './first-ride-words.ts'
import type { ReadFirstRide } from './read-first-ride.ts'
import { type AfterRide, useAfterRide } from './use-after-ride.ts'

const feels = feelWords.map((word, index) => ({
  value: word,
  label: String(index + 1),
  hint: rpeWord(index + 1),
}))

interface AfterRideQuestionsProps {
  readonly read: ReadFirstRide
  readonly onNext: () => void
}

export function AfterRideQuestions({ read, onNext }: AfterRideQuestionsProps) {
  const { ride } = read
  const after = useAfterRide(read)
  const { feel, card, canGoOn, busy, error } = after
  const { rideFirst, picksOwnRides } = useObservableValue(usePlatform().onboarding.state)
  return (
    <>
      <Stack>
        <Text size="small" tone="soft">
          Today
          {ride.workoutName && (
            <>
              {' · '}
              <em>{ride.workoutName}</em>
            </>
          )}
        </Text>
        <StageHeading>{describeFirstRide(ride)}</StageHeading>
      </Stack>
      <RadioChoice
        label="How hard did that feel?"
        look="scale"
        options={feels}
        value={feel === undefined ? undefined : feelWords[feel - 1]}
        track="feel"
        onChange={(word) => after.rate(feelWords.indexOf(word) + 1)}
      />
      <Card card={card} after={after} />
      {error && <FormAlert>{error}</FormAlert>}
      {canGoOn && (
        <StageAnswers>
          <StagePrimaryButton onClick={onNext}>
            {rideFirst || picksOwnRides ? 'Next' : 'Next: your first week'}
          </StagePrimaryButton>
          {card.kind === 'waiting' && (
            <>
              <Button variant="ghost" size="large" flush="start" disabled={busy} onClick={after.calibrate}>
                Calibrate
              </Button>
              {card.day && after.easeNext && (
                <Button
                  variant="ghost"
                  size="large"
                  flush="start"
                  disabled={busy}
                  data-track="ride-easier"
                  onClick={after.easeNext}
                >
                  Make {card.day}’s ride easier
                </Button>
              )}
            </>
          )}
        </StageAnswers>
      )}
      {after.dialog}
    </>
  )
}

function Card({ card, after }: { readonly card: AfterRideCard; readonly after: AfterRide }) {
  const { busy } = after
  const [why, setWhy] = useState(false)
  switch (card.kind) {
    case 'none':
    case 'waiting':
      return null
    case 'changed':
    case 'easierOnce':
      return (
        <Row as="p" role="status" wrap className={styles.done}>
          <span aria-hidden="true">✓</span>
          {doneWords(card)}
          <Button disabled={busy} onClick={after.undo}>
            Undo
          </Button>
        </Row>
      )
  }
  const isProposal = card.kind === 'proposal'
  return (
    <section className={styles.card} aria-live="polite">
      {isProposal && card.calibrated && <p>✓ Calibrated.</p>}
      <Text as="h2" size="subheading">
        {titles[card.kind]}
      </Text>
      {isProposal && (
        <p>
          Ormelo would set your rides from {card.to}&nbsp;W instead of {card.from}&nbsp;W.
        </p>
      )}
      <Row wrap>
        {isProposal ? (
          <Button variant="primary" disabled={busy} onClick={after.yes}>
            Yes
          </Button>
        ) : (
          <Button
            variant={card.kind === 'checkFirst' ? 'primary' : 'secondary'}
            disabled={busy}
            onClick={after.calibrate}
          >
            Calibrate
          </Button>
        )}
        <Button variant="ghost" disabled={busy} onClick={after.notNow}>
          Not now
        </Button>
        <WhyButton onClick={() => setWhy(true)} />
      </Row>
      {why && <AfterRideWhy card={card} onClose={() => setWhy(false)} />}
    </section>
  )
}

const titles = {
  offer: 'Calibrate your trainer now?',
  checkFirst: 'Check the trainer first?',
  proposal: 'Start your rides a little easier?',
} as const

function doneWords(card: Extract<AfterRideCard, { kind: 'changed' | 'easierOnce' }>): string {
  if (card.kind === 'changed') {
    return `Ormelo now sets your rides from ${card.to}\u00a0W instead of ${card.from}\u00a0W.`
  }
  return card.watts === undefined
    ? `${card.day}’s ride is easier this once.`
    : `${card.day}’s ride is ${card.watts}\u00a0W this once.`
}
