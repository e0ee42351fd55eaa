import { Lock, TriangleAlert } from 'lucide-react'
import { useId, useRef } from 'react'
import type { CallArguments } from '#core/contract/bridge.ts'
import { capitalize } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { classes } from '../../../kit/classes.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import styles from './SiteSignInFrame.module.css'

export interface SiteSignInFrameProps {
  /** The site's. */
  readonly name: string
  /** Of the page that the site's window shows now. */
  readonly host?: string | undefined
  /** What happens once the rider is in. */
  readonly next?: string | undefined
  /** Puts the site's window over this place and in front. */
  readonly onPlace: (bounds: CallArguments<'import:siteBounds'>[0]) => void
  readonly onCancel: () => void
}

/** Their sign-in pages refuse browsers that another program runs. */
const refusingHosts: ReadonlyMap<string | undefined, string> = new Map([
  ['accounts.google.com', 'Google'],
  ['appleid.apple.com', 'Apple'],
])

/** Stands in the screen's place while the rider signs in to a site in its own window. */
export function SiteSignInFrame({
  name,
  host,
  next = 'Ormelo carries on by itself once you’re in.',
  onPlace,
  onCancel,
}: SiteSignInFrameProps) {
  const titleId = useId()
  const place = useRef<HTMLDivElement>(null)
  const title = useRef<HTMLHeadingElement>(null)
  const showWindow = () => {
    const { x, y, width, height } = place.current!.getBoundingClientRect()
    onPlace({ x: Math.max(0, x), y: Math.max(0, y), width, height })
  }
  useMountEffect(() => {
    // what was pressed to come here is gone
    title.current?.focus({ preventScroll: true })
    showWindow()
  })
  const refusing = refusingHosts.get(host)
  const HostMark = refusing ? TriangleAlert : Lock
  return (
    <section className={styles.frame} aria-labelledby={titleId}>
      <Row as="header" wrap gap={3} justify="Between">
        <Stack gap={1}>
          <Row wrap gap={3}>
            <Text as="h2" size="heading" id={titleId} ref={title} tabIndex={-1}>
              Signing in to {name}
            </Text>
            {host && (
              <span className={classes(styles.host, refusing && styles.warning)}>
                <HostMark size={14} aria-hidden="true" />
                <VisuallyHidden>{refusing ? 'Now on ' : 'Secure page on '}</VisuallyHidden>
                {host}
              </span>
            )}
          </Row>
          <Text tone="soft" role="status">
            {refusing
              ? `${refusing} doesn’t allow sign-in inside other apps. Cancel, then sign in to ${name} with your email.`
              : next}
          </Text>
        </Stack>
        <Button onClick={onCancel}>Cancel</Button>
      </Row>
      {/* biome-ignore lint/a11y/useSemanticElements: the site's window stands over this place */}
      <div ref={place} role="region" aria-label={`${name}’s sign-in page`} className={styles.place}>
        <Text tone="soft">{capitalize(name)}’s sign-in page is open in a window of its own.</Text>
        <Button onClick={showWindow}>Show it</Button>
      </div>
    </section>
  )
}
