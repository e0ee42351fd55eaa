/*
 * Lets the rider narrow the history by name and by place. The filter belongs to the caller: each
 * control sends back a whole new filter, copied from the current one with its own field replaced,
 * and the bar shows whatever comes in next.
 */
import { useRef } from 'react'
import { Button } from '../../../kit/Button.tsx'
import { ButtonChoice } from '../../../kit/form/ButtonChoice.tsx'
import { TextField } from '../../../kit/form/TextField.tsx'
import styles from './RidesFilterBar.module.css'
import { isRideFilterActive, noRidesFilter, type RidesFilter } from './rides-filter.ts'

/**
 * The const assertion keeps the values as literals, so that the chosen one fits the place field of
 * the filter.
 */
const places = [
  { value: 'all', label: 'All' },
  { value: 'indoor', label: 'Indoor' },
  { value: 'outdoor', label: 'Outdoor' },
] as const

export function RidesFilterBar(props: {
  readonly filter: RidesFilter
  readonly onChange: (filter: RidesFilter) => void
}) {
  const { filter, onChange } = props
  const search = useRef<HTMLInputElement>(null)
  return (
    <search className={styles.bar} aria-label="Filter rides">
      <div className={styles.name}>
        <TextField
          ref={search}
          label="Search"
          type="search"
          placeholder="Ride name"
          maxLength={200}
          value={filter.name}
          onChange={(name) => onChange({ ...filter, name })}
        />
      </div>
      <ButtonChoice
        label="Where"
        value={filter.place}
        options={places}
        onChange={(place) => onChange({ ...filter, place })}
      />
      {isRideFilterActive(filter) && (
        <Button
          variant="ghost"
          onClick={() => {
            // Clearing makes the filter inactive, which removes the very button that has the
            // focus. Moving on to the search field keeps keyboard users from losing their place.
            onChange(noRidesFilter)
            // the button goes with the filter
            search.current?.focus()
          }}
        >
          Clear
        </Button>
      )}
    </search>
  )
}
