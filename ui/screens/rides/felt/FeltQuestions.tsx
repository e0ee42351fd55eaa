import type { RideResponse } from '#core/contract/records/ride-records.ts'
import { type FeelWord, feelFromRpe, feelWords, rpeFromFeel } from '#core/training/rides/ride-feel.ts'
import type { RideAnswers } from '#core/training/rides/ride-response.ts'
import { endedWhyLabels, legsLabels, roomLabels, rpeWord, turnedDownWhyLabels } from '#core/words/felt.ts'
import { LogoMark } from '../../../parts/theme/LogoMark.tsx'
import { type FeltChoice, FeltChoiceGroup } from './FeltChoiceGroup.tsx'
import styles from './FeltQuestions.module.css'

/** What there is to ask about a ride. */
export interface FeltAsked {
  readonly askHowHard?: boolean
  readonly endedEarly?: boolean
  readonly turnedDown?: boolean
}

interface FeltQuestionsProps extends FeltAsked {
  readonly response: RideResponse | undefined
  /** How hard the ride should feel by its numbers. */
  readonly expectedRpe?: number | undefined
  readonly onAnswer: (answer: RideAnswers) => void
}

const glosses: Readonly<Record<FeelWord, string>> = {
  easy: 'you could talk',
  moderate: 'talking takes thought',
  hard: 'a few words',
  very_hard: 'a word at a time',
  all_out: 'nothing left',
}
const feels = feelWords.map((value) => ({ value, word: rpeWord(rpeFromFeel(value)), gloss: glosses[value] }))
const legs = choicesOf(legsLabels)
const rooms = choicesOf(roomLabels)
const endings = choicesOf(endedWhyLabels)
const turnings = choicesOf(turnedDownWhyLabels)

/** Asks how a ride felt. A rider who stopped because they are sick is asked nothing else. */
export function FeltQuestions(props: FeltQuestionsProps) {
  const { response, askHowHard = true, expectedRpe, endedEarly = false, turnedDown = false, onAnswer } = props
  const isSick = endedEarly && response?.endedWhy === 'sick'
  return (
    <div className={styles.questions}>
      {endedEarly && (
        <FeltChoiceGroup
          question="Why did you stop early?"
          choices={endings}
          answer={response?.endedWhy}
          onAnswer={(endedWhy) => onAnswer({ endedWhy })}
        />
      )}
      {turnedDown && !isSick && (
        <FeltChoiceGroup
          question="Why did you turn the intensity down?"
          choices={turnings}
          answer={response?.turnedDownWhy}
          onAnswer={(turnedDownWhy) => onAnswer({ turnedDownWhy })}
        />
      )}
      {askHowHard && !isSick && (
        <div>
          <FeltChoiceGroup
            question="How hard was that?"
            choices={feels}
            answer={response?.rpe === undefined ? undefined : feelFromRpe(response.rpe)}
            onAnswer={(feel) => onAnswer({ rpe: rpeFromFeel(feel) })}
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
      {!isSick && (
        <div className={styles.pair}>
          <FeltChoiceGroup
            question="How do your legs feel now?"
            choices={legs}
            answer={response?.legs}
            onAnswer={(answer) => onAnswer({ legs: answer })}
          />
          <FeltChoiceGroup
            question="How was the room temperature?"
            choices={rooms}
            answer={response?.room}
            onAnswer={(room) => onAnswer({ room })}
          />
        </div>
      )}
    </div>
  )
}

function choicesOf<Value extends string>(labels: Readonly<Record<Value, string>>): FeltChoice<Value>[] {
  return (Object.keys(labels) as Value[]).map((value) => ({ value, word: labels[value] }))
}
