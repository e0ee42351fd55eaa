import { type RefCallback, useCallback, useState } from 'react'

/** A reference to attach, and the element's inner width in pixels: 0 before it is measured. */
export function useElementWidth<E extends Element>(): readonly [RefCallback<E>, number] {
  const [width, setWidth] = useState(0)
  const attach = useCallback((element: E | null) => {
    if (!element) return
    const measure = () => {
      // one that is hidden for a while keeps the width it had
      if (element.clientWidth > 0) setWidth(element.clientWidth)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return [attach, width]
}
