import { Fragment } from 'react'
import { factParts } from './fact-parts.ts'

/** A value such as `1 h 30 min`, its units as `small` text beside their figures. */
export function FigureText({ value }: { readonly value: string }) {
  return factParts(value).map(({ text, unit }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one value stand in a fixed order
    <Fragment key={index}>{unit ? <small>{text}</small> : text}</Fragment>
  ))
}
