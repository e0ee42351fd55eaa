import { type Ref, type RefObject, useImperativeHandle, useLayoutEffect, useRef } from 'react'

/** A control that is disabled while it works loses the focus: this gives it back once it can be used again. */
export function useKeptFocus<E extends HTMLElement>(working: boolean, given?: Ref<E>): RefObject<E | null> {
  const control = useRef<E>(null)
  useImperativeHandle(given, () => control.current!, [])
  useLayoutEffect(() => {
    const element = control.current
    if (!working || document.activeElement !== element) return
    return () => {
      // the rider may have gone on to something else meanwhile
      if (document.activeElement === document.body) element?.focus({ preventScroll: true })
    }
  }, [working])
  return control
}
