import { type ComponentProps, useEffect, useEffectEvent, useState } from 'react'
import { ConfirmDialog } from '../../kit/dialog/ConfirmDialog.tsx'
import { useWay } from './way.ts'

interface AskBeforeLeavingProps extends Pick<ComponentProps<typeof ConfirmDialog>, 'description'> {
  readonly title: string
  /** Asked at the last moment: what was saved just now is not drawn yet. */
  readonly hasUnsaved: () => boolean
  readonly stay: string
  readonly leave: string
}

/** Asks before a screen is left, whichever way, as long as something on it would be lost. */
export function AskBeforeLeaving({ hasUnsaved, title, description, stay, leave }: AskBeforeLeavingProps) {
  const { askBeforeLeaving } = useWay()
  const [leaving, setLeaving] = useState<{ readonly go: () => void }>()
  const ask = useEffectEvent((go: () => void) => (hasUnsaved() ? setLeaving({ go }) : go()))
  useEffect(() => askBeforeLeaving((go) => ask(go)), [askBeforeLeaving])
  return (
    leaving && (
      <ConfirmDialog
        title={title}
        trackAs={title}
        description={description}
        primary={{ label: stay, onClick: () => setLeaving(undefined) }}
        secondary={{ label: leave, onClick: leaving.go }}
        dismissible={false}
        focusPrimary
      />
    )
  )
}
