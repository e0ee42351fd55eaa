import { useState } from 'react'
import { Button } from '../../kit/Button.tsx'
import { Chip } from '../../kit/Chip.tsx'
import { ConfirmDialog } from '../../kit/dialog/ConfirmDialog.tsx'
import { Dialog, type DialogSize } from '../../kit/dialog/Dialog.tsx'
import { Row } from '../../kit/Layout.tsx'
import styles from './Gallery.module.css'
import { Section } from './Section.tsx'

const dialogSizes: readonly DialogSize[] = [
  'default',
  'wide',
  'detail',
  'tap',
  'paused',
  'bike',
  'sheet',
  'ask',
]

export function Dialogs() {
  const [size, setSize] = useState<DialogSize | 'confirm'>()
  const close = () => setSize(undefined)
  return (
    <Section title="Dialogs">
      <Row wrap gap={3}>
        {dialogSizes.map((name) => (
          <Button key={name} onClick={() => setSize(name)}>
            {name}
          </Button>
        ))}
        <Button onClick={() => setSize('confirm')}>confirm</Button>
      </Row>
      {size === 'confirm' && (
        <ConfirmDialog
          title="Leave without saving the goal?"
          trackAs="Leave without saving the goal?"
          description="What you chose so far is dropped."
          primary={{ label: 'Stay', onClick: close }}
          secondary={{ label: 'Leave', onClick: close }}
        />
      )}
      {size && size !== 'confirm' && (
        <Dialog
          size={size}
          title="Long Hollow"
          trackAs="Long Hollow"
          titleItalic
          kicker="Tuesday 14 October"
          description="Four steady climbs just under your threshold, with enough rest to do each of them well."
          badge={<Chip>Sweet spot</Chip>}
          onClose={close}
        >
          <Growing />
        </Dialog>
      )}
    </Section>
  )
}

function Growing() {
  const [lines, setLines] = useState(2)
  return (
    <div className={styles.stack}>
      {Array.from({ length: lines }, (_, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
        <p key={line}>Hold 88 to 92 % for twelve minutes, then spin easily for four.</p>
      ))}
      <Row wrap gap={3}>
        <Button onClick={() => setLines(lines + 4)}>More</Button>
        <Button onClick={() => setLines(2)}>Less</Button>
      </Row>
    </div>
  )
}
