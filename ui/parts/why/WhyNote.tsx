import type { ReactNode } from 'react'
import { Stack } from '../../kit/Layout.tsx'
import { StudiesList } from './StudiesList.tsx'
import { TryIt } from './TryIt.tsx'
import { WhyDialog, WhySection } from './WhyDialog.tsx'
import styles from './WhyNote.module.css'
import { wholeLengths } from './whole-lengths.ts'
import type { Study, TryItExamples } from './why-model.ts'

export interface WhyNoteWords {
  readonly title: string
  readonly what: string
  readonly why?: string
  readonly rule?: { readonly says: string; readonly studies?: readonly Study[] }
  readonly tryIt?: TryItExamples
}

interface WhyNoteProps {
  readonly words: WhyNoteWords
  /** At the sheet's foot, before the way to how Ormelo works. */
  readonly links?: ReactNode
  readonly onClose: () => void
}

/** The short form of a why sheet: what happened, and the rule behind it. */
export function WhyNote({ words: { title, what, why, rule, tryIt }, links, onClose }: WhyNoteProps) {
  return (
    <WhyDialog title={title} links={links} onClose={onClose}>
      <Stack>
        <p className={styles.what}>{wholeLengths(what)}</p>
        {why && <p>{wholeLengths(why)}</p>}
      </Stack>
      {rule && (
        <WhySection label="The rule">
          <p>{wholeLengths(rule.says)}</p>
          {rule.studies && <StudiesList studies={rule.studies} />}
        </WhySection>
      )}
      {tryIt && <TryIt {...tryIt} defaultOpen />}
    </WhyDialog>
  )
}
