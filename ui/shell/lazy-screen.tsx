import { type ComponentType, useState } from 'react'
import { useMountEffect } from '../kit/hooks/use-mount-effect.ts'
import { LoadingLine } from '../kit/LoadingLine.tsx'

/**
 * A large screen whose code is read when it is first opened. `Suspense` would hold it back for 300 ms after it has
 * shown that it waits, and would never load again what once failed to.
 */
export function lazyScreen<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  let known: ComponentType<Props> | undefined
  return (props) => {
    const [Screen, setScreen] = useState(() => known)
    useMountEffect(() => {
      if (known) return
      load().then(
        (loaded) => {
          known = loaded
          setScreen(() => loaded)
        },
        (error) =>
          // thrown while drawing, it reaches the boundary around the screen
          setScreen(() => {
            throw error
          }),
      )
    })
    return Screen ? <Screen {...props} /> : <LoadingLine>Opening…</LoadingLine>
  }
}
