import type { ReactNode, RefObject } from 'react'
import { createPortal } from 'react-dom'
import { useTheme } from '../../../parts/theme/theme.tsx'
import styles from './DragGhost.module.css'
import { type DraggedItem, ghostTransform } from './use-ride-drag.ts'

/** The copy of a ride that follows the pointer, above all else on the page. */
export function DragGhost(props: {
  readonly dragged: Pick<DraggedItem<unknown>, 'width' | 'at'>
  readonly ghost: RefObject<HTMLDivElement | null>
  readonly children: ReactNode
}) {
  const { dragged, ghost, children } = props
  const theme = useTheme()
  return createPortal(
    <div
      ref={ghost}
      className={styles.ghost}
      data-theme={theme}
      aria-hidden="true"
      style={{ width: dragged.width, transform: ghostTransform(dragged.at) }}
    >
      {children}
    </div>,
    document.body,
  )
}
