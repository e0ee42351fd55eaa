import { lazy, Suspense, useState } from 'react'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useNightsSource } from '../../parts/nights/nights-source.ts'
import type { LastNightProps } from '../nights/index.ts'
import styles from './LastNightPlace.module.css'

const LastNight = lazy(async () => ({ default: (await import('../nights/index.ts')).LastNight }))

/** Last night's place on Today. The nights are read once all else is drawn, and then push nothing away. */
export function LastNightPlace(props: LastNightProps) {
  const { isThere, newest } = useNightsSource()
  const [isDrawn, setDrawn] = useState(false)
  useMountEffect(() => {
    const waiting = requestIdleCallback(() => setDrawn(true), { timeout: 2000 })
    return () => cancelIdleCallback(waiting)
  })
  if (!isThere) return null
  return (
    <div className={styles.place} data-look={props.look} data-expected={newest.includes(props.today)}>
      {isDrawn && (
        <Suspense>
          <LastNight {...props} />
        </Suspense>
      )}
    </div>
  )
}
