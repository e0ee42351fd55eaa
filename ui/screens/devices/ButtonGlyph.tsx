import type { ControllerButton } from '#core/devices/records.ts'
import { minusSign } from '#core/words/numbers.ts'
import { classes } from '../../kit/classes.ts'
import styles from './ButtonGlyph.module.css'

const glyphs: Readonly<
  Record<ControllerButton, { readonly shown: string; readonly spoken: string; readonly letter?: true }>
> = {
  plus: { shown: '+', spoken: 'Plus' },
  minus: { shown: minusSign, spoken: 'Minus' },
  a: { shown: 'A', spoken: 'A', letter: true },
  b: { shown: 'B', spoken: 'B', letter: true },
  y: { shown: 'Y', spoken: 'Y', letter: true },
  z: { shown: 'Z', spoken: 'Z', letter: true },
  up: { shown: '▲', spoken: 'Up' },
  down: { shown: '▼', spoken: 'Down' },
  left: { shown: '◀', spoken: 'Left' },
  right: { shown: '▶', spoken: 'Right' },
}
const arrows: readonly ControllerButton[] = ['up', 'down', 'left', 'right']

/** A button of the controller as it looks on the puck. */
export function ButtonGlyph(props: { readonly button: ControllerButton; readonly size?: 'text' | 'tile' }) {
  const { button, size = 'text' } = props
  const { shown, spoken, letter } = glyphs[button]
  return (
    <span
      role="img"
      aria-label={spoken}
      className={classes(styles.key, styles[size], letter && styles[button])}
    >
      {shown}
    </span>
  )
}

/** `+`, `A`, `Up` */
export function buttonLabel(button: ControllerButton): string {
  return arrows.includes(button) ? glyphs[button].spoken : glyphs[button].shown
}

/** `Plus`, `A`, `Up`, as it is read out. */
export function buttonName(button: ControllerButton): string {
  return glyphs[button].spoken
}
