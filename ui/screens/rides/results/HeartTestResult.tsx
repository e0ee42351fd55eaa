import { useState } from 'react'
import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { HeartTestOutcome, HeartTestStage } from '#core/contract/records/ride-records.ts'
import type { HeartTestRide } from '#core/contract/records/ride-views.ts'
import { minusSign } from '#core/words/numbers.ts'
import { type HeartTestTrend, heartTestTrend } from '#platform/ride/analysis/heart-test-trend.ts'
import {
  type MaxHeartRateProposal,
  maxHrProposalFromTest,
} from '#platform/ride/analysis/max-heart-rate-proposal.ts'
import { Button } from '../../../kit/Button.tsx'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { Row } from '../../../kit/Layout.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { useMaxHeartRate } from '../../../parts/services/use-max-heart-rate.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { heartTestVerdictWords, heldWords, proposalWords } from './heart-test-words.ts'
import styles from './TestResult.module.css'

const maxFailure = 'Couldn’t change your max'

/** What a heart-rate test found, beside the earlier ones, and the maximum that it suggests. */
export function HeartTestResult(props: {
  readonly rideId: EntityId
  readonly startedAt: Instant
  readonly result: HeartTestOutcome
}) {
  const { rideId, startedAt, result } = props
  const { baseline } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const others = useOtherTests(rideId)
  const maxHeartRate = useMaxHeartRate()
  const [isDeclined, setDeclined] = useState(false)
  const [usedMax, setUsedMax] = useState<number>()
  const trend = others && heartTestTrend({ at: startedAt, result }, others)
  const isLatest = others?.every(({ at }) => at <= startedAt) ?? false
  const proposal = maxHrProposalFromTest(result)
  const isOffered = isLatest && !isDeclined && usedMax === undefined && proposal?.fromBpm === maxHeartRate

  async function use({ toBpm }: MaxHeartRateProposal): Promise<void> {
    const spec = { key: 'useMax', operation: 'setOwnMaxHr', failure: maxFailure, rideId }
    const saved = await run(spec, () => baseline.setOwnMaxHr(toBpm))
    if (saved.ok) setUsedMax(toBpm)
  }

  const verdict = trend && heartTestVerdictWords(trend, result)
  return (
    <Surface
      as="section"
      title={`Heart rate test · max heart rate ${result.maxHeartRateBpm}`}
      titleId="heart-test-result"
    >
      <Stages stages={result.stages} changes={trend?.stageChangeWatts ?? []} />
      <div className={styles.words}>
        <Text tone="soft">
          {result.howHard !== undefined && `Stage 3 felt ${result.howHard} of 5. `}
          {result.recoveryBpm !== undefined &&
            `Heart rate fell ${result.recoveryBpm} bpm in the easy minute.`}
        </Text>
        {verdict && <p>{verdict}</p>}
        {usedMax !== undefined && <p>Your max is {usedMax} now. The next test starts at new heart rates.</p>}
        {isOffered && proposal && (
          <>
            <p>{proposalWords[proposal.why](proposal.fromBpm)}</p>
            <Row wrap gap={3} align="Stretch">
              <Button
                size="ride"
                loading={isPending('useMax')}
                data-track="max-hr-use"
                onClick={() => void use(proposal)}
              >
                Make it {proposal.toBpm}
              </Button>
              <Button size="ride" variant="ghost" onClick={() => setDeclined(true)}>
                Not now
              </Button>
            </Row>
          </>
        )}
        <FailedNotice failure={maxFailure} error={errorOf('useMax')} />
      </div>
    </Surface>
  )
}

/** Nothing until they were read; none when that failed. */
function useOtherTests(rideId: EntityId): readonly HeartTestRide[] | undefined {
  const { rides } = usePlatform()
  const tests = useAnswer<readonly HeartTestRide[]>(rides.heartTests, {
    failure: 'could not read the earlier heart rate tests',
    otherwise: [],
  })
  return tests?.filter(({ id }) => id !== rideId)
}

function Stages(props: {
  readonly stages: readonly HeartTestStage[]
  readonly changes: HeartTestTrend['stageChangeWatts']
}) {
  const { stages, changes } = props
  const isCompared = changes.some((change) => change !== undefined)
  return (
    <div className={styles.scroller}>
      <table className={styles.table}>
        <thead>
          <tr>
            <th scope="col">Stage</th>
            <th scope="col">Held at</th>
            <th scope="col">Your watts</th>
            {isCompared && <th scope="col">Since earlier tests</th>}
          </tr>
        </thead>
        <tbody>
          {stages.map((stage, index) => (
            <tr key={stage.pct}>
              <th scope="row">
                {index + 1}{' '}
                <Text as="span" tone="soft">
                  {stage.pct}% of max
                </Text>
              </th>
              <td>{heldWords(stage)}</td>
              <td className={styles.strong}>
                {stage.watts === undefined ? 'Not ridden' : `${stage.watts} W`}
              </td>
              {isCompared && <td>{changeWords(changes[index])}</td>}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

function changeWords(change: number | undefined): string {
  if (change === undefined) return ''
  return `${change > 0 ? '+' : change < 0 ? minusSign : ''}${Math.abs(change)} W`
}
