import type { NightSummary } from '#core/contract/records/integration-records.ts'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { unmeasured } from '../readings/tracker-tiles.ts'
import { scoredMeasures, summaryFacts, usualRangeWords } from './score-words.ts'
import styles from './TrackerScores.module.css'

/** The tracker's own marks for the night. */
export function TrackerScores(props: {
  readonly summary: NightSummary
  readonly providerName: string
  readonly isLastNight: boolean
}) {
  const { summary, providerName, isLastNight } = props
  const titles = [
    'Measure',
    isLastNight ? 'Last night' : 'That night',
    'Your average',
    'Usual range',
    'Its score',
  ]
  const { clock } = useUnits()
  const scores = [
    { name: 'Sleep score', score: summary.score },
    { name: 'Quality', score: summary.qualityScore },
    { name: 'Routine', score: summary.routineScore },
  ].filter(({ score }) => score !== undefined)
  const rows = scoredMeasures.flatMap(({ key, ...words }) => {
    const measure = summary.measures[key]
    return measure ? { ...words, measure } : []
  })
  const worded = (value: number | undefined, format: (value: number) => string) =>
    value === undefined ? unmeasured : format(value)
  return (
    <Surface as="section" title="Summary" headingLevel={3}>
      <Stack gap={4}>
        <Text size="small" tone="soft">
          As {providerName} reads the night.
        </Text>
        {scores.length > 0 && (
          <Row as="dl" wrap gap={6}>
            {scores.map(({ name, score = 0 }) => (
              <div key={name}>
                <Text as="dt" size="small" tone="soft">
                  {name}
                </Text>
                <Text as="dd" size="figure" tabular>
                  {Math.round(score)}
                </Text>
              </div>
            ))}
          </Row>
        )}
        {rows.length > 0 && (
          <div className={styles.scroll}>
            <table className={styles.table}>
              <thead>
                <tr>
                  {titles.map((title) => (
                    <th key={title} scope="col">
                      {title}
                    </th>
                  ))}
                </tr>
              </thead>
              <tbody>
                {rows.map(({ label, format, measure }) => (
                  <tr key={label}>
                    <th scope="row">{label}</th>
                    <td>{worded(measure.current, format)}</td>
                    <td>{worded(measure.average, format)}</td>
                    <td>{usualRangeWords(measure, format)}</td>
                    <td>{worded(measure.score, (score) => String(Math.round(score)))}</td>
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        )}
        <dl className={styles.facts}>
          {summaryFacts(summary, clock).map(([name, words]) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{words}</dd>
            </div>
          ))}
        </dl>
      </Stack>
    </Surface>
  )
}
