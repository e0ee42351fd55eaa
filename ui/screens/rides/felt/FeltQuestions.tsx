/*
 * Draws the questions that apply to a ride and passes each choice up as an answer with just its
 * own field. It keeps no state: the chosen options come from the response, so a choice shows once
 * the caller hands back an updated one. Which questions appear depends on the ride and on the
 * response, so an answer can change the set. Effort is stored as a number but chosen as a word,
 * and is converted in both directions here.
 */
import type { RideResponse } from '#core/contract/records/ride-records.ts'
import { type FeelWord, feelFromRpe, feelWords, rpeFromFeel } from '#core/training/rides/ride-feel.ts'
import type { RideAnswers } from '#core/training/rides/ride-response.ts'
import { endedWhyLabels, legsLabels, roomLabels, rpeWord, turnedDownWhyLabels } from '#core/words/felt.ts'
import type { ChoiceOption } from '../../../kit/form/ChoiceFrame.tsx'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { LogoMark } from '../../../parts/theme/LogoMark.tsx'
import { askedFields, type FeltAsked } from './asked-fields.ts'
import styles from './FeltQuestions.module.css'

interface FeltQuestionsProps extends FeltAsked {
  readonly response: RideResponse | undefined
  /** How hard the ride should feel by its numbers. */
  readonly expectedRpe?: number | undefined
  /**
   * Gets only the field that was just answered, such as legs alone. The caller has to merge it
   * into the earlier answers, and useFeltAnswers also reads its keys to tell which answer changed.
   */
  readonly onAnswer: (answer: RideAnswers) => void
}

/**
 * Shown as the hint under each effort word.
 */
const glosses: Readonly<Record<FeelWord, string>> = {
  easy: 'you could talk',
  moderate: 'talking takes thought',
  hard: 'a few words',
  very_hard: 'a word at a time',
  all_out: 'nothing left',
}
/**
 * The label goes from feel to number to word, the same wording that the expected effort goes
 * through below, so the two can be compared word for word.
 */
const feels = feelWords.map((value) => ({ value, label: rpeWord(rpeFromFeel(value)), hint: glosses[value] }))
const legs = choicesOf(legsLabels)
const rooms = choicesOf(roomLabels)
const endings = choicesOf(endedWhyLabels)
const turnings = choicesOf(turnedDownWhyLabels)

export function FeltQuestions({ response, expectedRpe, onAnswer, ...about }: FeltQuestionsProps) {
  // The response matters too: once a ride that ended early has 'sick' as its reason, only that
  // question remains. Choosing another reason brings the rest back.
  const asked = askedFields(about, response)
  // The expected effort appears only after the rider has rated, so it can't sway the rating. Its
  // status paragraph is there from the start, empty, so that the words are announced when they
  // come. Room has no check of its own, because askedFields gives legs and room together or not at
  // all.
  return (
    <Stack gap={5}>
      {asked.includes('endedWhy') && (
        <RadioChoice
          track="felt"
          label="Why did you stop early?"
          options={endings}
          value={response?.endedWhy}
          onChange={(endedWhy) => onAnswer({ endedWhy })}
        />
      )}
      {asked.includes('turnedDownWhy') && (
        <RadioChoice
          track="felt"
          label="Why did you turn the intensity down?"
          options={turnings}
          value={response?.turnedDownWhy}
          onChange={(turnedDownWhy) => onAnswer({ turnedDownWhy })}
        />
      )}
      {asked.includes('rpe') && (
        <div>
          <RadioChoice
            track="felt"
            label="How hard was that?"
            look="scale"
            options={feels}
            value={response?.rpe === undefined ? undefined : feelFromRpe(response.rpe)}
            onChange={(feel) => onAnswer({ rpe: rpeFromFeel(feel) })}
          />
          {expectedRpe !== undefined && (
            <p role="status" className={styles.expected}>
              {response?.rpe !== undefined && (
                <>
                  <LogoMark className={styles.logo} />
                  <span>
                    Ormelo expected <b>{rpeWord(expectedRpe)}</b>.
                  </span>
                </>
              )}
            </p>
          )}
        </div>
      )}
      {asked.includes('legs') && (
        <div className={styles.pair}>
          <RadioChoice
            track="felt"
            label="How do your legs feel now?"
            options={legs}
            value={response?.legs}
            onChange={(answer) => onAnswer({ legs: answer })}
          />
          <RadioChoice
            track="felt"
            label="How was the room temperature?"
            options={rooms}
            value={response?.room}
            onChange={(room) => onAnswer({ room })}
          />
        </div>
      )}
    </Stack>
  )
}

/**
 * The choices appear in the order in which the label record lists them. Object.keys is typed as
 * plain strings, hence the cast back to the record's keys.
 */
function choicesOf<Value extends string>(labels: Readonly<Record<Value, string>>): ChoiceOption<Value>[] {
  return (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }))
}
