import { type ComponentType, lazy, Suspense } from 'react'
import { LoadingLine } from '../kit/LoadingLine.tsx'

/** A large screen whose code is read when it is first opened. */
export function lazyScreen<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  const Screen = lazy(async () => ({ default: await load() }))
  return (props) => (
    <Suspense fallback={<LoadingLine>Opening…</LoadingLine>}>
      <Screen {...props} />
    </Suspense>
  )
}
