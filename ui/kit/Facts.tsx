import { Children, type ReactNode } from 'react'
import styles from './Facts.module.css'

/**
 * Facts with dots between them, such as `45 min · Load 52`: each child is one, or several in such a text. A line
 * that is too long breaks between two facts, and neither ends nor begins with a dot.
 */
export function Facts({ children }: { readonly children: ReactNode }) {
  const facts = Children.toArray(children).flatMap((child) =>
    typeof child === 'string' ? child.split(' · ') : [child],
  )
  return (
    <span className={styles.facts}>
      {facts.map((fact, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: facts are told in a fixed order
        <span key={index} className={styles.fact}>
          {index > 0 && <span className={styles.dot}> · </span>}
          {fact}
        </span>
      ))}
    </span>
  )
}
