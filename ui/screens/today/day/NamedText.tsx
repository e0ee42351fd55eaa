import { Fragment } from 'react'
import type { DayReason } from './day-reasons.ts'

/** A sentence with the names of workouts in italics. */
export function NamedText({ text, names }: DayReason) {
  const name = names.find((candidate) => candidate !== '' && text.includes(candidate))
  if (name === undefined) return text
  return text.split(name).map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one sentence stand in a fixed order
    <Fragment key={index}>
      {index > 0 && <em>{name}</em>}
      <NamedText text={part} names={names} />
    </Fragment>
  ))
}
