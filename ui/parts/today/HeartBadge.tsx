import { Heart } from 'lucide-react'
import { type PointerEvent as PointerMove, type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { classes } from '../../kit/classes.ts'
import { scrollParentOf } from '../../kit/scroll-position.ts'
import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'
import styles from './HeartBadge.module.css'

interface HeartBadgeProps {
  readonly words?: ReactNode
  /** A mark that explains itself on hovering, where a button can't stand. */
  readonly passive?: boolean
  readonly silent?: boolean
  readonly size?: 'medium' | 'small'
  readonly className?: string | undefined
}

const explanation =
  'Ormelo keeps your heart rate steady by raising and lowering the watts. Wear a heart-rate strap for this ride.'
const badgeName = 'Heart-rate ride'
/** Nearer to the top than this, the tooltip has no room above. */
const roomAbove = 96
const tooltipWidth = 272
const edge = 12

export function HeartBadge({
  words,
  passive = false,
  silent = false,
  size = 'medium',
  className,
}: HeartBadgeProps) {
  const id = useId()
  const badge = useRef<HTMLElement>(null)
  const [hovered, setHovered] = useState(false)
  const [pinned, setPinned] = useState(false)
  const [place, setPlace] = useState({ below: false, shift: 0 })
  const open = hovered || pinned

  const show = () => {
    if (badge.current) setPlace(placeOf(badge.current))
    setHovered(true)
  }
  const close = () => {
    setHovered(false)
    setPinned(false)
  }
  useEffect(() => {
    if (!pinned) return
    const unpin = () => {
      setHovered(false)
      setPinned(false)
    }
    const onPointer = (event: PointerEvent) => {
      if (event.target instanceof Node && !badge.current?.contains(event.target)) unpin()
    }
    const onKey = (event: KeyboardEvent) => {
      if (event.key === 'Escape') unpin()
    }
    document.addEventListener('pointerdown', onPointer)
    document.addEventListener('keydown', onKey)
    return () => {
      document.removeEventListener('pointerdown', onPointer)
      document.removeEventListener('keydown', onKey)
    }
  }, [pinned])

  const content = (
    <>
      <Heart aria-hidden="true" />
      {words}
    </>
  )
  const tooltip = (
    <span
      id={id}
      role={passive ? undefined : 'tooltip'}
      aria-hidden={passive || undefined}
      className={classes(styles.tooltip, place.below && styles.below)}
      style={{ width: tooltipWidth, marginLeft: place.shift }}
      hidden={!open}
    >
      {explanation}
    </span>
  )
  const look = classes(styles.badge, styles[size], className)
  const hover = {
    onPointerEnter: (event: PointerMove) => {
      if (event.pointerType === 'mouse') show()
    },
    onPointerLeave: () => setHovered(false),
  }

  if (passive) {
    return (
      <span ref={badge} className={look} aria-describedby={silent ? undefined : id} {...hover}>
        {content}
        {!words && !silent && <VisuallyHidden>{badgeName}</VisuallyHidden>}
        {tooltip}
      </span>
    )
  }
  return (
    <span ref={badge} className={styles.place}>
      <button
        type="button"
        className={look}
        aria-label={words ? undefined : badgeName}
        aria-describedby={id}
        data-track="heart-badge"
        {...hover}
        onFocus={show}
        onBlur={() => setHovered(false)}
        onClick={() => (pinned ? close() : setPinned(true))}
        onKeyDown={(event) => {
          if (event.key !== 'Escape' || !open) return
          event.preventDefault()
          event.stopPropagation()
          close()
        }}
      >
        {content}
      </button>
      {tooltip}
    </span>
  )
}

/** At the badge's centre, as far as the dialog or screen around, which cuts it off, has room there. */
function placeOf(badge: Element): { readonly below: boolean; readonly shift: number } {
  const around = badge.closest('dialog') ?? scrollParentOf(badge) ?? document.documentElement
  const frame = around.getBoundingClientRect()
  const { top, left, width } = badge.getBoundingClientRect()
  const start = left + width / 2 - tooltipWidth / 2
  const beyondStart = Math.max(0, frame.left + edge - start)
  const beyondEnd = Math.max(0, start + tooltipWidth + edge - frame.right)
  return { below: top - Math.max(0, frame.top) <= roomAbove, shift: beyondStart - beyondEnd }
}
