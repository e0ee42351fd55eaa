import type { ReactNode } from 'react'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Text } from '../../kit/Text.tsx'
import { StudiesList } from './StudiesList.tsx'
import { TryIt } from './TryIt.tsx'
import styles from './Why.module.css'
import { WhyDialog, WhySection } from './WhyDialog.tsx'
import { wholeLengths } from './whole-lengths.ts'
import type { WhyModel } from './why-model.ts'

interface WhySheetProps {
  /** Absent while the reasons load. */
  readonly why?: WhyModel | undefined
  readonly title?: string
  readonly about?: string
  readonly failed?: boolean
  readonly onRetry?: () => void
  readonly decide?: ReactNode
  readonly links?: ReactNode
  readonly onClose: () => void
  readonly children?: ReactNode
}

export function WhySheet(props: WhySheetProps) {
  const { why, failed = false, onRetry } = props
  const decide = why?.decide ?? props.decide
  return (
    <WhyDialog
      title={why?.title ?? props.title}
      about={why ? why.about : props.about}
      links={props.links}
      onClose={props.onClose}
    >
      {why && (
        <>
          <Saw saw={why.saw} />
          {why.rule && <Rule rule={why.rule} />}
          {why.suggests && (
            <WhySection label={why.number ? 'What it means' : 'The suggestion'}>
              {typeof why.suggests === 'string' ? <p>{wholeLengths(why.suggests)}</p> : why.suggests}
            </WhySection>
          )}
        </>
      )}
      {!why && failed && (
        <Notice tone="error" title="Ormelo couldn’t load the reasons just now." onRetry={onRetry} />
      )}
      {!why && !failed && <LoadingLine>Loading the reasons…</LoadingLine>}
      {(why || failed) && decide && <WhySection label="You decide">{decide}</WhySection>}
      {why && (
        <>
          {why.learns && (
            <WhySection label="What your answer changes">
              <p>{wholeLengths(why.learns)}</p>
            </WhySection>
          )}
          {props.children}
          {why.tryIt && <TryIt {...why.tryIt} defaultOpen />}
        </>
      )}
    </WhyDialog>
  )
}

function Saw({ saw }: { readonly saw: WhyModel['saw'] }) {
  return (
    <WhySection label={saw.label ?? 'What Ormelo saw'}>
      <table className={styles.table}>
        <thead>
          <tr>
            {saw.head.map((heading) => (
              <th key={heading} scope="col">
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {saw.rows.map((cells, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows of one explanation never move
            <tr key={row}>
              {cells.map((cell, column) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: nor do their cells
                <td key={column} className={column === 0 ? styles.date : undefined}>
                  {wholeLengths(cell)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {saw.fix && (
        <Text size="small" tone="soft">
          {wholeLengths(saw.fix)}
        </Text>
      )}
      {saw.working && (
        <Text size="small" tone="soft">
          <strong>{saw.workingLead ?? 'The working.'}</strong> {wholeLengths(saw.working)}
        </Text>
      )}
    </WhySection>
  )
}

function Rule({ rule }: { readonly rule: NonNullable<WhyModel['rule']> }) {
  const more = typeof rule.more === 'string' ? [rule.more] : (rule.more ?? [])
  return (
    <WhySection label="The rule">
      <p>{wholeLengths(rule.says)}</p>
      {more.map((text) => (
        <Text key={text} size="small" tone="soft">
          {wholeLengths(text)}
        </Text>
      ))}
      {rule.studies && rule.studies.length > 0 && <StudiesList studies={rule.studies} />}
    </WhySection>
  )
}
