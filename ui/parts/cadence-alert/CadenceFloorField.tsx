import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { Cancel } from '#core/base/scheduler.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { isWithin } from '#core/base/unknown-values.ts'
import { appSettings, cadenceFloorLimits } from '#core/contract/settings/app-settings.ts'
import { Slider } from '../../kit/form/Slider.tsx'
import { TextInput } from '../../kit/form/TextInput.tsx'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'
import { usePlatform } from '../services/use-platform.tsx'
import { useSetting } from '../settings/use-setting.ts'
import styles from './CadenceFloorField.module.css'

interface Edit {
  readonly text: string
  readonly number: number
}

const typingPauseMs = 500
const floorRangeWords = `Enter a whole number from ${cadenceFloorLimits.min} to ${cadenceFloorLimits.max}.`

/** What is typed is saved after a moment, and tells by itself how that went. */
export function CadenceFloorField() {
  const id = useId()
  const { storage } = usePlatform()
  const { value: floorRpm, loaded } = useSetting(appSettings.cadenceFloor)
  const { scheduler } = useClock()
  const [entered, setEntered] = useState<string>()
  const [status, setStatus] = useState('')
  const [error, setError] = useState('')
  const [inTurn] = useState(serialQueue)
  const lastEdit = useRef(0)
  const waiting = useRef<{ readonly edit: Edit; readonly cancel: Cancel }>(undefined)

  const commit = async ({ text, number }: Edit) => {
    const rpm = text.trim() === '' ? Number.NaN : Number(text)
    if (!isFloor(rpm)) {
      setError(floorRangeWords)
      setStatus('')
      return
    }
    setStatus('Saving…')
    const failure = await inTurn(() => storage.cell(appSettings.cadenceFloor).save(rpm)).then(
      () => undefined,
      (reason) => errorMessageOf(reason, 'Couldn’t save. Try again.'),
    )
    // a newer edit tells of itself
    if (number !== lastEdit.current) return
    setError(failure ?? '')
    setStatus(failure ? '' : 'Saved')
    if (!failure) setEntered(undefined)
  }
  const commitNow = () => {
    const due = waiting.current
    waiting.current = undefined
    due?.cancel()
    if (due) void commit(due.edit)
  }
  const change = (text: string, delayMs: number) => {
    waiting.current?.cancel()
    lastEdit.current += 1
    setEntered(text)
    setError('')
    setStatus('')
    waiting.current = {
      edit: { text, number: lastEdit.current },
      cancel: scheduler.after(delayMs, commitNow),
    }
  }
  const leave = useEffectEvent(commitNow)
  useEffect(() => () => leave(), [])

  const typed = Number(entered ?? floorRpm)
  return (
    <div className={styles.field}>
      <div className={styles.row}>
        <VisuallyHidden>
          <label htmlFor={id}>Lowest cadence</label>
        </VisuallyHidden>
        <TextInput
          id={id}
          width="fill"
          unit="rpm"
          unitPlacement="after"
          inputMode="numeric"
          value={entered ?? String(floorRpm)}
          invalid={error !== ''}
          aria-describedby={error ? `${id}error` : undefined}
          onChange={(event) => change(event.target.value, typingPauseMs)}
          onBlur={commitNow}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            commitNow()
          }}
        />
        <Slider
          label="Lowest cadence"
          {...cadenceFloorLimits}
          step={1}
          value={isFloor(typed) ? typed : floorRpm}
          format={(rpm) => `${rpm} rpm`}
          showValue={false}
          disabled={!loaded}
          onCommit={(rpm) => {
            change(String(rpm), 0)
            commitNow()
          }}
        />
      </div>
      <p role="status" className={styles.status}>
        {status}
      </p>
      {error && (
        <p id={`${id}error`} role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </div>
  )
}

function isFloor(rpm: number): boolean {
  return Number.isInteger(rpm) && isWithin(rpm, cadenceFloorLimits)
}
