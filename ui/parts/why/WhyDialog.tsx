import type { ReactNode } from 'react'
import { capitalize } from '#core/words/phrases.ts'
import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { Row, Stack } from '../../kit/Layout.tsx'
import { LinkButton } from '../../kit/LinkButton.tsx'
import { useWay } from '../way/way.ts'
import styles from './Why.module.css'
import { WhyMark } from './WhyMark.tsx'

interface WhyDialogProps {
  readonly title?: string | undefined
  readonly about?: string | undefined
  readonly links?: ReactNode
  readonly onClose: () => void
  readonly children: ReactNode
}

/** The frame of every sheet that explains something. */
export function WhyDialog({ title = 'Why?', about, links, onClose, children }: WhyDialogProps) {
  const openHowItWorks = useWay().to({ screen: 'howItWorks' })
  return (
    <Dialog
      size="sheet"
      title={title}
      kicker={about && capitalize(about)}
      icon={<WhyMark size="large" />}
      trackAs="why"
      trackData={{ title }}
      onClose={onClose}
    >
      <div className={styles.body}>{children}</div>
      {(links || openHowItWorks) && (
        <footer className={styles.footer}>
          {links}
          {openHowItWorks && (
            <LinkButton
              onClick={() => {
                onClose()
                openHowItWorks()
              }}
            >
              How Ormelo works
            </LinkButton>
          )}
        </footer>
      )}
    </Dialog>
  )
}

export function WhySection({ label, children }: { readonly label: ReactNode; readonly children: ReactNode }) {
  return (
    <Stack as="section">
      <h3 className={styles.label}>{label}</h3>
      {children}
    </Stack>
  )
}

/** The row of answers under "You decide". */
export function WhyDecide({ children }: { readonly children: ReactNode }) {
  return (
    <Row wrap align="Stretch">
      {children}
    </Row>
  )
}
