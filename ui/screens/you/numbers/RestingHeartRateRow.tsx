import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useWay } from '../../../parts/way/way.ts'
import type { HeartRateRowProps } from './MaxHeartRateRow.tsx'
import { NumberRow } from './NumberRow.tsx'
import { nightsWords, restingSourceWords } from './number-sources.tsx'
import styles from './Question.module.css'

export function RestingHeartRateRow({ report, onChanged }: HeartRateRowProps) {
  const { baseline } = usePlatform()
  const openNights = useWay().to({ screen: 'health' })
  const operations = useOperations()
  const restingHr = report?.restingHr
  const fromNights = report?.nightsRestingHr
  const error = operations.errorOf('resting')

  const takeNightsValue = async () => {
    const failure = 'Couldn’t save that. Try again'
    const result = await operations.run({ key: 'resting', operation: 'useNightsRestingHr', failure }, () =>
      // biome-ignore lint/correctness/useHookAtTopLevel: a call of the service, not a hook
      baseline.useNightsRestingHr(),
    )
    if (result.ok) onChanged()
  }

  return (
    <NumberRow
      label="Resting heart rate"
      unit="bpm"
      value={restingHr?.value}
      unsetWords="Not known yet"
      source={
        restingHr
          ? restingSourceWords(restingHr)
          : report && 'Your resting heart rate comes from a sleep tracker, or you can set it yourself.'
      }
      onSave={async (bpm) => {
        if (bpm === undefined) return
        await baseline.setOwnRestingHr(bpm)
        operations.dismiss('resting')
        onChanged()
      }}
    >
      {(fromNights || openNights) && (
        <div className={styles.question}>
          {fromNights && (
            <>
              <p>
                Over {nightsWords(fromNights)}, your resting heart rate was {fromNights.value} bpm.
              </p>
              <Row wrap align="Stretch">
                <Button
                  data-track="resting-hr-use"
                  loading={operations.isPending('resting')}
                  onClick={takeNightsValue}
                >
                  Use {fromNights.value} bpm
                </Button>
              </Row>
              {error && <FormAlert>{error}</FormAlert>}
            </>
          )}
          {openNights && <LinkButton onClick={openNights}>See your nights</LinkButton>}
        </div>
      )}
    </NumberRow>
  )
}
