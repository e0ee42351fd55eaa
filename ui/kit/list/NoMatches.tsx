import type { ReactNode } from 'react'
import { Button } from '../Button.tsx'
import { EmptyState } from '../EmptyState.tsx'

/** In place of a list that has nothing for its filters. */
export function NoMatches(props: {
  readonly title: string
  readonly headingLevel?: 2 | 3
  readonly onClear: () => void
  readonly children: ReactNode
}) {
  const { title, headingLevel = 2, onClear, children } = props
  return (
    <EmptyState
      title={title}
      headingLevel={headingLevel}
      action={
        <Button
          onClick={({ currentTarget }) => {
            onClear()
            // the button goes, and the rider goes on in the search
            currentTarget.closest('main, dialog')?.querySelector<HTMLElement>('search input')?.focus()
          }}
        >
          Clear filters
        </Button>
      }
    >
      {children}
    </EmptyState>
  )
}
