import { type Ref, useId, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { NumberField } from '../../../kit/form/NumberField.tsx'
import { TextInput } from '../../../kit/form/TextInput.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import styles from './MaxHeartRateEntry.module.css'
import { maxHeartRateOfAge } from './max-heart-rate-of-age.ts'

interface MaxHeartRateEntryProps {
  readonly value: number | undefined
  readonly onSave: (bpm: number) => Promise<unknown>
  readonly ref?: Ref<HTMLDivElement>
}

/** Asks for the rider's maximum heart rate, and estimates it for those who don't know it. */
export function MaxHeartRateEntry({ value, onSave, ref }: MaxHeartRateEntryProps) {
  const ageId = useId()
  const [age, setAge] = useState('')
  const [saving, setSaving] = useState(false)
  const [failure, setFailure] = useState<string>()
  const estimate = maxHeartRateOfAge(age)

  const saveEstimate = async (bpm: number) => {
    setFailure(undefined)
    setSaving(true)
    try {
      await onSave(bpm)
    } catch (error) {
      console.error('[ormelo:ui] could not save the estimated max heart rate', error)
      setFailure(errorMessageOf(error, 'Couldn’t save. Try again.'))
    }
    setSaving(false)
  }

  return (
    <Stack ref={ref} gap={3}>
      <strong>The heart rate test needs your max heart rate.</strong>
      <div className={styles.fields}>
        <NumberField
          label="Your max heart rate"
          unit="bpm"
          value={value}
          onCommit={async (bpm) => {
            if (bpm !== undefined) await onSave(Math.round(bpm))
          }}
          optional
        />
        <Row wrap align="End">
          <div className={styles.age}>
            <label htmlFor={ageId}>Don’t know it? Your age</label>
            <TextInput
              id={ageId}
              width="value"
              inputMode="numeric"
              value={age}
              onChange={(event) => {
                setAge(event.target.value)
                setFailure(undefined)
              }}
            />
          </div>
          {estimate !== undefined && (
            <Button
              size="dialog"
              loading={saving}
              data-track="max-hr-use"
              onClick={() => saveEstimate(estimate)}
            >
              Use {estimate} bpm
            </Button>
          )}
        </Row>
      </div>
      {failure && <FormAlert>{failure}</FormAlert>}
    </Stack>
  )
}
