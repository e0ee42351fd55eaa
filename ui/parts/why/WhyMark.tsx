import styles from './WhyMark.module.css'

/** A flask, half full: the reasoning behind what Ormelo says. */
export function WhyMark({ size = 'small' }: { readonly size?: 'small' | 'large' }) {
  return (
    <svg className={styles[size]} viewBox="0 0 24 24" fill="none" aria-hidden="true">
      <path
        className={styles.liquid}
        d="M7.6 14.5h8.8l2.3 4.3a1.5 1.5 0 0 1-1.3 2.2H6.6a1.5 1.5 0 0 1-1.3-2.2z"
      />
      <circle className={styles.liquid} cx="10.6" cy="11.9" r="0.9" />
      <circle className={styles.liquid} cx="13.2" cy="9.4" r="0.7" />
      <path
        className={styles.outline}
        d="M8.8 3h6.4M9.9 3v6.1L4.8 18.5A1.7 1.7 0 0 0 6.3 21h11.4a1.7 1.7 0 0 0 1.5-2.5L14.1 9.1V3"
      />
    </svg>
  )
}
