import { useId } from 'react'
import { ChoiceGroup } from '../stage/ChoiceGroup.tsx'
import styles from './TrainerCheckStep.module.css'

export type RiddenAnswer = 'yes' | 'no'

interface RiddenBeforeProps {
  readonly value: RiddenAnswer | undefined
  readonly onChange: (answer: RiddenAnswer) => void
}

export function RiddenBefore({ value, onChange }: RiddenBeforeProps) {
  const question = useId()
  return (
    <div className={styles.question}>
      <h2 id={question}>Have you ridden a smart trainer before?</h2>
      <ChoiceGroup
        mode="one"
        arrangement="pair"
        labelledBy={question}
        track="ridden-before"
        value={value}
        onChange={onChange}
        options={[
          { value: 'yes', title: 'Yes' },
          { value: 'no', title: 'No, this is my first' },
        ]}
      />
    </div>
  )
}
