import { lazy, Suspense } from 'react'
import { LoadingLine } from '../kit/LoadingLine.tsx'
import type { Place } from './place.ts'

// most starts never come here
const CustomizeScreen = lazy(async () => {
  const { CustomizeScreen } = await import('../screens/workout-editor/index.ts')
  return { default: CustomizeScreen }
})

export function CustomizePlace({ place }: { readonly place: Place<'customize'> }) {
  return (
    <Suspense fallback={<LoadingLine>Opening…</LoadingLine>}>
      <CustomizeScreen workoutId={place.route.workoutId} newWorkout={place.visit.once?.newWorkout} />
    </Suspense>
  )
}
