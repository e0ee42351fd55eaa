import { type RefCallback, useCallback, useState } from 'react'

export interface ElementSize {
  readonly width: number
  readonly height: number
}

/** A reference to attach, and the element's inner size in whole pixels; nothing before it is measured. */
export function useElementSize<E extends Element>(): readonly [RefCallback<E>, ElementSize | undefined] {
  const [size, setSize] = useState<ElementSize>()
  const attach = useCallback((element: E | null) => {
    if (!element) return
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = element
      setSize((before) => (before?.width === width && before.height === height ? before : { width, height }))
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return [attach, size]
}
