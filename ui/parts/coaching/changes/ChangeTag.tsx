import { changeKindWords, type ShownKind } from '#core/words/changes/change-kinds.ts'
import { Icon } from '../../../kit/Icon.tsx'
import styles from './Changes.module.css'
import { changeIcons } from './change-icons.ts'

interface ChangeTagProps {
  readonly kind: ShownKind
  /** Ormelo made the change without asking. */
  readonly forYou?: boolean
}

/** Marks a ride that was changed. */
export function ChangeTag({ kind, forYou = false }: ChangeTagProps) {
  return (
    <span className={styles.tag}>
      <Icon name={changeIcons[kind]} />
      {changeKindWords[kind].tag}
      {forYou && ' for you'}
    </span>
  )
}
