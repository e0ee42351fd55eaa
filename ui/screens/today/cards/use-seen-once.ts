import { type RefCallback, useCallback, useEffectEvent, useRef } from 'react'

const seenShare = 0.5

/** Calls back once, when at least half of the element is in view. */
export function useSeenOnce(onSeen: () => void): RefCallback<Element> {
  const wasSeen = useRef(false)
  const see = useEffectEvent(onSeen)
  return useCallback((element) => {
    if (!element || wasSeen.current) return
    const observer = new IntersectionObserver(
      (entries) => {
        if (wasSeen.current || !entries.some(({ isIntersecting }) => isIntersecting)) return
        wasSeen.current = true
        observer.disconnect()
        see()
      },
      { threshold: seenShare },
    )
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
}
