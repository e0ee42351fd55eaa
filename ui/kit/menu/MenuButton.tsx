import { ChevronDown } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react'
import { Button, type ButtonProps } from '../Button.tsx'
import styles from './MenuButton.module.css'

export interface MenuItem {
  readonly key: string
  readonly name: ReactNode
  /** A second line that says more. */
  readonly line?: ReactNode
  readonly disabled?: boolean
  readonly dividerBefore?: boolean
  readonly track?: string
  readonly trackId?: string
  readonly onSelect: () => void
}

interface MenuButtonProps extends Pick<ButtonProps, 'variant' | 'size' | 'flush' | 'className'> {
  readonly label: ReactNode
  readonly ariaLabel?: string
  readonly track?: string
  readonly items: readonly MenuItem[]
  readonly side?: 'above' | 'below'
  readonly align?: 'start' | 'end'
}

export function MenuButton({
  label,
  ariaLabel,
  track,
  items,
  side = 'below',
  align = 'start',
  ...button
}: MenuButtonProps) {
  const id = useId()
  const trigger = useRef<HTMLButtonElement>(null)
  const menu = useRef<HTMLDivElement>(null)
  const [open, setOpen] = useState(false)
  const choices = () => [...(menu.current?.querySelectorAll<HTMLElement>('[role="menuitem"]:enabled') ?? [])]

  const openAt = (end: 'first' | 'last') => {
    menu.current?.showPopover({ source: trigger.current! })
    choices()
      .at(end === 'first' ? 0 : -1)
      ?.focus()
  }
  const close = () => {
    menu.current?.hidePopover()
    trigger.current?.focus()
  }
  const onMenuKey = (event: KeyboardEvent) => {
    const all = choices()
    const at = all.findIndex((choice) => choice.matches(':focus'))
    const next = {
      ArrowDown: all[(at + 1) % all.length],
      ArrowUp: all.at(at <= 0 ? -1 : at - 1),
      Home: all[0],
      End: all.at(-1),
    }[event.key]
    if (next) next.focus()
    else if (event.key === 'Escape' || event.key === 'Tab') close()
    if (next || event.key === 'Escape') event.preventDefault()
  }

  return (
    <>
      <Button
        {...button}
        ref={trigger}
        aria-label={ariaLabel}
        aria-haspopup="menu"
        aria-expanded={open}
        popoverTarget={id}
        data-track={track}
        onKeyDown={(event) => {
          if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
          event.preventDefault()
          openAt(event.key === 'ArrowDown' ? 'first' : 'last')
        }}
      >
        {label}
        <ChevronDown size={16} aria-hidden="true" />
      </Button>
      <div
        ref={menu}
        id={id}
        role="menu"
        popover="auto"
        className={styles.menu}
        data-side={side}
        data-align={align}
        aria-label={ariaLabel ?? (typeof label === 'string' ? label : undefined)}
        onToggle={(event) => {
          setOpen(event.newState === 'open')
          if (event.newState === 'open' && !event.currentTarget.matches(':focus-within'))
            choices()[0]?.focus()
        }}
        onKeyDown={onMenuKey}
      >
        {items.map((item) => (
          <button
            key={item.key}
            type="button"
            role="menuitem"
            tabIndex={-1}
            className={styles.item}
            data-divided={item.dividerBefore || undefined}
            data-track={item.track}
            data-track-id={item.trackId}
            disabled={item.disabled}
            onClick={() => {
              close()
              item.onSelect()
            }}
          >
            <span className={styles.name}>{item.name}</span>
            {item.line && <span className={styles.line}>{item.line}</span>}
          </button>
        ))}
      </div>
    </>
  )
}
