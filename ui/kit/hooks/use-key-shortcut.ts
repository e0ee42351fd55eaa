import { useEffect, useEffectEvent } from 'react'
import { isPlainKeyTarget, type PlainKeyOptions } from './plain-key-target.ts'

/** Acts on a key wherever the focus is, as long as the key does not belong to a field or a dialog. */
export function useKeyShortcut(
  matches: (press: KeyboardEvent) => boolean,
  onPress: (press: KeyboardEvent) => void,
  options: PlainKeyOptions = {},
): void {
  const handle = useEffectEvent((press: KeyboardEvent) => {
    if (!isPlainKeyTarget(press, options) || !matches(press)) return
    press.preventDefault()
    onPress(press)
  })
  useEffect(() => {
    // not the document: keys of the ride's small window arrive here
    window.addEventListener('keydown', handle)
    return () => window.removeEventListener('keydown', handle)
  }, [])
}
