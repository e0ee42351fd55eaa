import styles from './Why.module.css'
import type { Study } from './why-model.ts'

export function StudiesList({ studies }: { readonly studies: readonly Study[] }) {
  return (
    <ul className={styles.studies}>
      {studies.map((study) => (
        <li key={study.url}>
          {study.cite}.{' '}
          <a href={study.url} target="_blank" rel="noreferrer" data-track="study" data-track-link={study.url}>
            {study.title}
          </a>
          {study.title.endsWith('?') ? '' : '.'} <em>{study.journal}</em>.
        </li>
      ))}
    </ul>
  )
}
