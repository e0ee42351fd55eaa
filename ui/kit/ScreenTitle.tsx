import type { ReactNode, Ref } from 'react'
import styles from './ScreenTitle.module.css'

/** A screen's main heading. The screen's main region is labelled by its id. */
export function ScreenTitle(props: {
  readonly id: string
  readonly ref?: Ref<HTMLHeadingElement> | undefined
  readonly children: ReactNode
}) {
  return (
    <h1 id={props.id} ref={props.ref} tabIndex={-1} className={styles.title} data-screen-title="">
      {props.children}
    </h1>
  )
}
