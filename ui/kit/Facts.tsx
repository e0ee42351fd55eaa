import styles from './Facts.module.css'

/**
 * Facts with dots between them, such as `45 min · Load 52`. A line that is too long breaks between two facts, and
 * neither ends nor begins with a dot.
 */
export function Facts({ children }: { readonly children: string }) {
  return (
    <span className={styles.facts}>
      {children.split(' · ').map((fact, index) => (
        <span key={fact} className={styles.fact}>
          {index > 0 && <span className={styles.dot}> · </span>}
          {fact}
        </span>
      ))}
    </span>
  )
}
