import { type ReactNode, type Ref, type RefCallback, useCallback, useId, useRef } from 'react'
import { Stack } from '../../kit/Layout.tsx'
import { Text } from '../../kit/Text.tsx'
import styles from './ConnectionsSection.module.css'

export type SectionName = 'rides' | 'nights' | 'assistants'

interface ConnectionsSectionProps {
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

/** A reference for the wanted section, which keeps it in view until the rider moves. */
export function useKeptInView(): RefCallback<HTMLElement> {
  const hasMoved = useRef(false)
  return useCallback((section) => {
    if (!section || hasMoved.current) return
    return keepSectionInView(section, () => {
      hasMoved.current = true
    })
  }, [])
}

/** What stands above the section arrives bit by bit and would push it away. */
function keepSectionInView(section: Element, onMoved: () => void): () => void {
  const observer = new ResizeObserver(() => section.scrollIntoView({ block: 'start', behavior: 'instant' }))
  observer.observe(section.parentElement!)
  const stop = () => {
    observer.disconnect()
    for (const move of moves) window.removeEventListener(move, letGo, true)
  }
  const letGo = () => {
    stop()
    onMoved()
  }
  for (const move of moves) window.addEventListener(move, letGo, { capture: true, passive: true })
  return stop
}
