import { useEffect, useEffectEvent } from 'react'

/** Listens to the calendar's own keys, unless the rider is writing or looking at something in front of it. */
export function useCalendarKeys(keys: Readonly<Record<string, (() => void) | undefined>>, on: boolean): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (!on || event.defaultPrevented || event.metaKey || event.ctrlKey || event.altKey) return
    if (event.target instanceof Element && event.target.closest(ownKeys)) return
    const act = keys[event.key.toLowerCase()]
    if (!act) return
    event.preventDefault()
    act()
  })
  useEffect(() => {
    window.addEventListener('keydown', press)
    return () => window.removeEventListener('keydown', press)
  }, [])
}

/** What needs the keys itself. */
const ownKeys = 'input, textarea, select, [contenteditable], dialog, [role="dialog"], [role="menu"]'
