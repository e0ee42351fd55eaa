import { type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { createStepGestures, type GestureSubject, type GestureView } from './step-gestures.ts'

/** The gestures of a graph: what to draw of them, and the handlers for the element that the steps are drawn in. */
export function useStepGestures(subject: GestureSubject) {
  const { scheduler } = useClock()
  const [view, show] = useState<GestureView>()
  const latest = useRef(subject)
  useLayoutEffect(() => {
    latest.current = subject
  })
  const [gestures] = useState(() => createStepGestures({ subject: () => latest.current, show, scheduler }))

  useEffect(() => {
    const onKey = (press: KeyboardEvent) => {
      if (!gestures.isPressed()) return
      // whatever else a key would change, the next move of the pointer would put back
      if (press.key !== 'Escape' && !gestures.isDragging()) return
      press.preventDefault()
      press.stopImmediatePropagation()
      if (press.key === 'Escape') gestures.cancel()
    }
    window.addEventListener('keydown', onKey, { capture: true })
    return () => {
      window.removeEventListener('keydown', onKey, { capture: true })
      gestures.cancel()
    }
  }, [gestures])

  return {
    view,
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0 || gestures.isPressed()) return
      event.currentTarget.setPointerCapture(event.pointerId)
      gestures.down({
        pointerId: event.pointerId,
        ...placeOf(event),
        shift: event.shiftKey,
        alt: event.altKey,
        command: event.metaKey || event.ctrlKey,
      })
    },
    onPointerMove: (event: PointerEvent<HTMLElement>) =>
      gestures.move({ pointerId: event.pointerId, ...placeOf(event) }),
    onPointerUp: (event: PointerEvent<HTMLElement>) =>
      gestures.up({ pointerId: event.pointerId, ...placeOf(event) }),
    onPointerCancel: () => gestures.cancel(),
  }
}

export function placeOf({ clientX, clientY, currentTarget }: PointerEvent<HTMLElement>) {
  const { left, top } = currentTarget.getBoundingClientRect()
  return { x: clientX - left, y: clientY - top }
}
