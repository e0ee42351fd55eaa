import { type ReactNode, type Ref, type RefCallback, useCallback, useId, useRef } from 'react'
import { Stack } from '../../kit/Layout.tsx'
import { Text } from '../../kit/Text.tsx'
import styles from './ConnectionsSection.module.css'

export type SectionName = 'rides' | 'nights' | 'assistants'

export interface ConnectionsSectionProps {
  readonly title?: string | undefined
  /** A paragraph each. */
  readonly leads?: readonly string[]
  readonly ref?: Ref<HTMLElement> | undefined
  readonly children: ReactNode
}

/** Cards of one kind, below one another. */
export function ConnectionsSection({ title, leads = [], ref, children }: ConnectionsSectionProps) {
  const titleId = useId()
  return (
    <Stack
      as="section"
      gap={4}
      className={styles.section}
      ref={ref as Ref<HTMLDivElement>}
      aria-labelledby={title && titleId}
    >
      {title && (
        <Stack gap={2}>
          <Text as="h2" size="heading" id={titleId} tabIndex={-1}>
            {title}
          </Text>
          {leads.map((lead) => (
            <Text key={lead} tone="soft">
              {lead}
            </Text>
          ))}
        </Stack>
      )}
      {children}
    </Stack>
  )
}

const moves = ['wheel', 'touchstart', 'pointerdown', 'keydown'] as const

/** A reference for the wanted element: it stays in view while what stands above it arrives, until the rider moves. */
export function useKeptInView(): RefCallback<HTMLElement> {
  const hasMoved = useRef(false)
  return useCallback((element) => {
    if (!element || hasMoved.current) return
    const observer = new ResizeObserver(() => element.scrollIntoView({ block: 'start', behavior: 'instant' }))
    observer.observe(element.parentElement!)
    const stop = () => {
      observer.disconnect()
      for (const move of moves) window.removeEventListener(move, letGo, true)
    }
    const letGo = () => {
      hasMoved.current = true
      stop()
    }
    for (const move of moves) window.addEventListener(move, letGo, { capture: true, passive: true })
    return stop
  }, [])
}
