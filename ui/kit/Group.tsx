import type { ComponentProps } from 'react'

/** Controls that belong together, under a name that a screen reader says. */
export function Group(props: ComponentProps<'div'>) {
  // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a legend of its own
  return <div role="group" {...props} />
}
