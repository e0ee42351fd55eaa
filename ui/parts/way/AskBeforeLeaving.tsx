import { type ComponentProps, useEffect, useEffectEvent, useState } from 'react'
import { ConfirmDialog } from '../../kit/dialog/ConfirmDialog.tsx'
import { useWay } from './way.ts'

interface AskBeforeLeavingProps extends Pick<ComponentProps<typeof ConfirmDialog>, 'description'> {
  readonly title: string
  /** Asked at the last moment: what was saved just now is not drawn yet. */
  readonly hasUnsaved: () => boolean
  /** Follows the window's way back within the screen, and tells whether it could. */
  readonly stepBack?: () => boolean
  readonly stay: string
  readonly leave: string
}

/** Asks before a screen is left, whichever way, as long as something on it would be lost. */
export function AskBeforeLeaving(props: AskBeforeLeavingProps) {
  const { hasUnsaved, stepBack, title, description, stay, leave } = props
  const { askBeforeLeaving } = useWay()
  const [leaving, setLeaving] = useState<{ readonly go: () => void }>()
  const ask = useEffectEvent((go: () => void, isWayBack: boolean) => {
    if (isWayBack && stepBack?.()) return
    if (hasUnsaved()) setLeaving({ go })
    else go()
  })
  useEffect(() => askBeforeLeaving((go, isWayBack) => ask(go, isWayBack)), [askBeforeLeaving])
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
