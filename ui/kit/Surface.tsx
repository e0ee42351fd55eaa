import { type ComponentProps, type ElementType, type ReactNode, type Ref, useId } from 'react'
import { classes } from './classes.ts'
import styles from './Surface.module.css'

type SurfaceProps = Omit<ComponentProps<'section'>, 'title'> & {
  readonly as?: ElementType
  readonly padding?: 'none' | 'sm' | 'md' | 'lg'
  readonly title?: ReactNode
  readonly headingLevel?: 2 | 3 | 4
  readonly titleStyle?: 'title' | 'label'
  readonly titleId?: string
  /** The heading, which can take the focus from code. */
  readonly titleRef?: Ref<HTMLHeadingElement>
  readonly titleAside?: ReactNode
  /** The title, the content and what stands beside the title share a row where there is room. */
  readonly inRow?: boolean
  /** Answers to hovering. */
  readonly interactive?: boolean
}

/** The card that every screen is built from, named by its title unless it has a label of its own. */
export function Surface({
  as: Element = 'div',
  padding = 'md',
  title,
  headingLevel = 2,
  titleStyle = 'title',
  titleId,
  titleRef,
  titleAside,
  inRow = false,
  interactive = false,
  className,
  children,
  ...rest
}: SurfaceProps) {
  const ownId = useId()
  const id = titleId ?? ownId
  const Heading = `h${headingLevel}` as const
  const labelled = rest['aria-label'] || rest['aria-labelledby']
  return (
    <Element
      {...(title && !labelled ? { 'aria-labelledby': id } : {})}
      {...rest}
      className={classes(
        styles.surface,
        styles[padding],
        inRow && styles.inRow,
        interactive && styles.interactive,
        className,
      )}
    >
      {title && (
        <div className={styles.head}>
          <Heading id={id} ref={titleRef} tabIndex={-1} className={styles[titleStyle]}>
            {title}
          </Heading>
          {titleAside}
        </div>
      )}
      {children}
    </Element>
  )
}
