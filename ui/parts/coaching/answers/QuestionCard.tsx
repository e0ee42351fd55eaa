import type { ReactNode } from 'react'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Text } from '../../../kit/Text.tsx'
import { AppNote } from '../../theme/AppNote.tsx'
import { TodayCard } from '../../today/TodayCard.tsx'
import { AnswerRow } from './AnswerRow.tsx'
import styles from './Answers.module.css'
import type { QuestionProps } from './question-props.ts'

interface QuestionCardProps extends QuestionProps {
  /** In place of the day's card, or as a note below it. */
  readonly place?: 'card' | 'note'
  readonly chips?: readonly ReactNode[] | undefined
  readonly link?: ReactNode
  /** What the question is about, such as "about your FTP". */
  readonly about?: string | undefined
  readonly error?: string | undefined
}

/** A question about the plan with its answers. */
export function QuestionCard(props: QuestionCardProps) {
  const { place = 'card', chips = ['Today'], link, about = 'about your plan', error, line, ...row } = props
  const below = (line || error) && (
    <>
      {line && <p className={styles.line}>{line}</p>}
      {error && <FormAlert>{error}</FormAlert>}
    </>
  )
  if (place === 'note') {
    return (
      <AppNote when="Today" label={`Ormelo’s question ${about}`} card actions={<AnswerRow {...row} />}>
        <Text as="h2" size="heading">
          {row.headline}
        </Text>
        {below}
      </AppNote>
    )
  }
  return (
    <TodayCard rest={{ title: row.headline }} chips={chips} link={link}>
      {below}
      <AnswerRow {...row} />
    </TodayCard>
  )
}
