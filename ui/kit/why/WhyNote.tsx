import type { ReactNode } from 'react'
import { StudiesList } from './StudiesList.tsx'
import { TryIt } from './TryIt.tsx'
import styles from './Why.module.css'
import { WhyDialog, WhySection } from './WhyDialog.tsx'
import type { Study, TryItExamples } from './why-model.ts'

/** What a short explanation says. */
export interface WhyNoteWords {
  readonly title: string
  readonly what: string
  readonly why?: string
  readonly rule?: { readonly says: string; readonly studies?: readonly Study[] }
  readonly tryIt?: TryItExamples
}

/** A sheet that explains one thing in a sentence or two, and the rule behind it. */
export function WhyNote(props: {
  readonly words: WhyNoteWords
  readonly links?: ReactNode
  readonly onClose: () => void
}) {
  const { title, what, why, rule, tryIt } = props.words
  return (
    <WhyDialog title={title} links={props.links} onClose={props.onClose}>
      <div className={styles.section}>
        <p>
          <strong>{what}</strong>
        </p>
        {why && <p>{why}</p>}
      </div>
      {rule && (
        <WhySection label="The rule">
          <p>{rule.says}</p>
          {rule.studies && <StudiesList studies={rule.studies} />}
        </WhySection>
      )}
      {tryIt && <TryIt {...tryIt} defaultOpen />}
    </WhyDialog>
  )
}
