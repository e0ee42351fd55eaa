import type { ReactNode, Ref } from 'react'
import { Surface } from './Surface.tsx'

export function SectionCard(props: {
  readonly title?: ReactNode
  readonly headingRef?: Ref<HTMLHeadingElement>
  readonly children?: ReactNode
}) {
  return (
    <Surface as="section" title={props.title} titleRef={props.headingRef}>
      {props.children}
    </Surface>
  )
}
