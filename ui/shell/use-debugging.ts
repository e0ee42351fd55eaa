import { useEffect, useState } from 'react'

/** Whether debugging is shown. Shift with Command or Control and D switches it. */
export function useDebugging(atFirst: boolean): boolean {
  const [shown, setShown] = useState(atFirst)
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      if (!event.shiftKey || event.metaKey === event.ctrlKey || event.key.toLowerCase() !== 'd') return
      event.preventDefault()
      setShown((now) => !now)
    }
    window.addEventListener('keydown', onKey)
    return () => window.removeEventListener('keydown', onKey)
  }, [])
  return shown
}
