import type { ComponentProps } from 'react'
import styles from './CardButton.module.css'

/** The name of a card, which opens it from wherever the card is pressed. The card is `position: relative`. */
export function CardButton(props: Omit<ComponentProps<'button'>, 'type' | 'className'>) {
  return <button type="button" className={styles.button} {...props} />
}
