import { useId } from 'react'
import { Button } from '../../kit/Button.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { useWay } from '../../parts/way/way.ts'
import styles from './sections.module.css'

export function AboutSection() {
  const id = useId()
  const openHowItWorks = useWay().to({ screen: 'howItWorks' })
  if (!openHowItWorks) return null
  return (
    <Surface as="section" title="About Ormelo" titleId={`${id}title`}>
      <div className={styles.groups}>
        <p className={styles.quiet}>
          How Ormelo measures you, plans your rides and suggests changes, and the studies behind it.
        </p>
        <div>
          <Button id={`${id}open`} aria-labelledby={`${id}open ${id}title`} onClick={openHowItWorks}>
            How Ormelo works ›
          </Button>
        </div>
      </div>
    </Surface>
  )
}
