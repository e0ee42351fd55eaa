import type { ComponentProps, ElementType } from 'react'
import { classes } from './classes.ts'
import styles from './Layout.module.css'

interface LayoutProps extends ComponentProps<'div'> {
  readonly as?: ElementType
  /** A step of the spacing scale: 1 is 4 px, 2 is 8 px, 3 is 12 px, 4 is 16 px, 5 is 24 px, 6 is 32 px. */
  readonly gap?: 1 | 2 | 3 | 4 | 5 | 6 | 7 | 'Cards'
  readonly align?: 'Start' | 'Center' | 'End' | 'Baseline' | 'Stretch'
  readonly justify?: 'Center' | 'End' | 'Between'
}

/** Parts below one another, evenly apart. */
export function Stack(props: LayoutProps) {
  return <Layout {...props} direction={styles.stack} />
}

/** Parts beside one another, centred on one line; with `wrap` on as many as they need. */
export function Row({ wrap, ...props }: LayoutProps & { readonly wrap?: boolean }) {
  return <Layout {...props} direction={classes(styles.row, wrap && styles.wrap)} />
}

function Layout({
  as: Element = 'div',
  gap = 2,
  align,
  justify,
  direction,
  className,
  ...rest
}: LayoutProps & { readonly direction: string | undefined }) {
  return (
    <Element
      {...rest}
      className={classes(
        direction,
        styles[`gap${gap}`],
        align && styles[`align${align}`],
        justify && styles[`justify${justify}`],
        className,
      )}
    />
  )
}
