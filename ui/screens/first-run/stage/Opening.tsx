import { useEffect, useEffectEvent } from 'react'
import { isPlainKeyTarget } from '../../../kit/hooks/plain-key-target.ts'
import { LogoRing } from './LogoRing.tsx'
import styles from './Opening.module.css'

/** The name, before the first step. A click or any key goes past it. */
export function Opening({ onSkip, onOver }: { readonly onSkip: () => void; readonly onOver: () => void }) {
  const skip = useEffectEvent((press: KeyboardEvent) => {
    if (!isPlainKeyTarget(press)) return
    // this press is used up: it must not also answer the step behind
    press.preventDefault()
    onSkip()
  })
  useEffect(() => {
    window.addEventListener('keydown', skip, { capture: true })
    return () => window.removeEventListener('keydown', skip, { capture: true })
  }, [])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: every key does the same
    <div
      className={styles.opening}
      onClick={onSkip}
      onAnimationEnd={(event) => {
        if (event.target === event.currentTarget) onOver()
      }}
    >
      <div className={styles.ring}>
        <LogoRing />
      </div>
      <p className={styles.name}>Ormelo</p>
    </div>
  )
}
