import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Text } from '../../../kit/Text.tsx'
import { AppNote } from '../../theme/AppNote.tsx'
import { AnswerButtons, AnswerStack, QuietWhy } from '../answers/AnswerButtons.tsx'
import styles from '../answers/Answers.module.css'

interface CalibrateCardProps {
  readonly headline: string
  readonly line: string
  readonly canCalibrate: boolean
  readonly calibrateLabel?: string
  readonly pending?: 'calibrate' | 'not_now' | undefined
  readonly onCalibrate: () => void
  readonly onNotNow: () => void
  readonly onWhy?: (() => void) | undefined
  readonly error?: string | undefined
}

/** Asks for a calibration before the feel of rides may change the plan. */
export function CalibrateCard(props: CalibrateCardProps) {
  const { headline, line, canCalibrate, calibrateLabel = 'Calibrate', pending, error } = props
  const notNow = { label: canCalibrate ? 'Not now' : 'OK', onClick: props.onNotNow }
  const answers = canCalibrate ? [{ label: calibrateLabel, onClick: props.onCalibrate }, notNow] : [notNow]
  return (
    <AppNote
      when="Today"
      label="Ormelo’s question about your trainer"
      card
      actions={
        <AnswerStack quiet={props.onWhy && <QuietWhy disabled={pending !== undefined} onWhy={props.onWhy} />}>
          <AnswerButtons
            label={headline}
            pending={pending && (pending === 'calibrate' ? calibrateLabel : notNow.label)}
            answers={answers}
          />
        </AnswerStack>
      }
    >
      <Text as="h2" size="heading">
        {headline}
      </Text>
      <p className={styles.line}>{line}</p>
      {error && <FormAlert>{error}</FormAlert>}
    </AppNote>
  )
}
