import { type Ref, type RefObject, useImperativeHandle, useLayoutEffect, useRef } from 'react'

/** A control that is disabled while something is done loses the focus: this gives it back once it can be used again. */
export function useKeptFocus<E extends HTMLElement>(disabled: boolean, given?: Ref<E>): RefObject<E | null> {
  const control = useRef<E>(null)
  useImperativeHandle(given, () => control.current!, [])
  useLayoutEffect(() => {
    const element = control.current
    if (!disabled || document.activeElement !== element) return
    return () => {
      // the rider may have gone on to something else meanwhile
      if (document.activeElement === document.body) element?.focus({ preventScroll: true })
    }
  }, [disabled])
  return control
}
