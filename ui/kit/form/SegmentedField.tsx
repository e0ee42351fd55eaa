import { useId } from 'react'
import styles from './Field.module.css'
import { Segmented, type SegmentedProps } from './Segmented.tsx'

/** A choice among a few, under its label like any other field. */
export function SegmentedField<Value extends string>({
  label,
  ...choice
}: Omit<SegmentedProps<Value>, 'label' | 'labelledBy'> & { readonly label: string }) {
  const id = useId()
  return (
    <div className={styles.field}>
      <span id={id} className={styles.label}>
        {label}
      </span>
      <div className={styles.segments}>
        <Segmented {...choice} labelledBy={id} />
      </div>
    </div>
  )
}
