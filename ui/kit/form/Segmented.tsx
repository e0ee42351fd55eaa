import { Group } from '../Group.tsx'
import styles from './Segmented.module.css'

export interface SegmentedOption<Value extends string> {
  readonly value: Value
  readonly label: string
  /** Announced only: the screen listens for the key itself. */
  readonly shortcut?: string
}

export interface SegmentedProps<Value extends string> {
  readonly label?: string
  /** The id of a visible label, which wins over `label`. */
  readonly labelledBy?: string
  readonly describedBy?: string
  readonly value: Value | undefined
  readonly options: readonly SegmentedOption<Value>[]
  readonly onChange: (value: Value) => void
}

export function Segmented<Value extends string>(props: SegmentedProps<Value>) {
  return (
    <Group
      className={styles.group}
      aria-label={props.labelledBy ? undefined : props.label}
      aria-labelledby={props.labelledBy}
      aria-describedby={props.describedBy}
    >
      {props.options.map((option) => (
        <button
          key={option.value}
          type="button"
          className={styles.option}
          aria-pressed={option.value === props.value}
          aria-keyshortcuts={option.shortcut}
          onClick={() => props.onChange(option.value)}
        >
          {option.label}
        </button>
      ))}
    </Group>
  )
}
