import { useEffect, useState } from 'react'
import type { Cancel } from '#core/base/scheduler.ts'
import type { ControllerButton } from '#core/devices/records.ts'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'

const buttonPressShowMs = 1000

/** The controller button that was pressed last, for as long as it is worth showing. */
export function usePressedButton(): ControllerButton | undefined {
  const { devices } = useRidingPlatform()
  const { scheduler } = useClock()
  const [pressed, setPressed] = useState<ControllerButton>()
  useEffect(() => {
    let cancelClear: Cancel | undefined
    const unsubscribe = devices.onButton(({ action, button }) => {
      if (action === 'up') return
      cancelClear?.()
      setPressed(button)
      cancelClear = scheduler.after(buttonPressShowMs, () => setPressed(undefined))
    })
    return () => {
      unsubscribe()
      cancelClear?.()
    }
  }, [devices, scheduler])
  return pressed
}
