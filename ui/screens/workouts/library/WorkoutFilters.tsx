import { useRef } from 'react'
import {
  clearedFilter,
  isLibraryFilterActive,
  type LibraryFilter,
  libraryDurationBands,
  librarySortOptions,
} from '#core/workouts/library-filter.ts'
import { Button } from '../../../kit/Button.tsx'
import { Select } from '../../../kit/form/Select.tsx'
import { TextField } from '../../../kit/form/TextField.tsx'
import styles from './WorkoutFilters.module.css'

interface WorkoutFiltersProps {
  readonly filters: LibraryFilter
  readonly onChange: (filters: LibraryFilter) => void
  /** The search takes the focus first. */
  readonly autoFocus?: boolean
}

const types: readonly {
  readonly zone: LibraryFilter['zone']
  readonly label: string
  readonly separatorBefore?: boolean
}[] = [
  { zone: 'any', label: 'Any type' },
  { zone: 1, label: 'Active recovery' },
  { zone: 2, label: 'Endurance' },
  { zone: 'tempo', label: 'Tempo' },
  { zone: 'sweetSpot', label: 'Sweet spot' },
  { zone: 'threshold', label: 'Threshold' },
  { zone: 5, label: 'VO2 max' },
  { zone: 6, label: 'Anaerobic' },
  { zone: 7, label: 'Sprint' },
  { zone: 'test', label: 'Tests', separatorBefore: true },
]
const typeOptions = types.map(({ zone, ...option }) => ({ ...option, value: String(zone) }))
const showOptions: readonly { readonly value: LibraryFilter['show']; readonly label: string }[] = [
  { value: 'all', label: 'All workouts' },
  { value: 'custom', label: 'Custom' },
  { value: 'imported', label: 'Imported' },
]

export function WorkoutFilters({ filters, onChange, autoFocus = false }: WorkoutFiltersProps) {
  const search = useRef<HTMLInputElement>(null)
  const change = (field: Partial<LibraryFilter>) => onChange({ ...filters, ...field })
  return (
    <search className={styles.frame} aria-label="Filter workouts">
      <div className={styles.filters}>
        <div className={styles.search}>
          <TextField
            ref={search}
            label="Search"
            type="search"
            placeholder="Name or description"
            autoFocus={autoFocus}
            maxLength={200}
            value={filters.search}
            onChange={(search) => change({ search })}
          />
        </div>
        <Select
          label="Type"
          value={String(filters.zone)}
          options={typeOptions}
          onChange={(value) => change({ zone: types.find(({ zone }) => String(zone) === value)!.zone })}
        />
        <Select
          label="Length"
          value={filters.duration}
          options={libraryDurationBands}
          onChange={(duration) => change({ duration })}
        />
        <Select
          label="Show"
          value={filters.show}
          options={showOptions}
          onChange={(show) => change({ show })}
        />
        <Select
          label="Order"
          value={filters.sort}
          options={librarySortOptions}
          onChange={(sort) => change({ sort })}
        />
        {isLibraryFilterActive(filters) && (
          <Button
            variant="ghost"
            className={styles.clear}
            onClick={() => {
              onChange(clearedFilter(filters))
              // the button goes with the filters
              search.current?.focus()
            }}
          >
            Clear
          </Button>
        )}
      </div>
    </search>
  )
}
