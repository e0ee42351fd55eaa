import { FigureValue } from '../../../kit/FigureValue.tsx'
import styles from './FactList.module.css'

interface Fact {
  readonly label: string
  readonly value: string
}

export function FactList({ facts, label }: { readonly facts: readonly Fact[]; readonly label: string }) {
  return (
    <dl className={styles.facts} aria-label={label}>
      {facts.map((fact) => (
        <FigureValue key={fact.label} {...fact} />
      ))}
    </dl>
  )
}
