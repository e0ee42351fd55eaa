import { Lock, LockOpen } from 'lucide-react'
import { IconButton } from '../../kit/IconButton.tsx'

export function LockButton(props: { readonly locked: boolean; readonly onToggle: () => void }) {
  const { locked, onToggle } = props
  return (
    <IconButton
      label="Lock the length"
      title={locked ? 'Length locked: new steps fit inside it' : 'Lock the length'}
      size="sm"
      variant={locked ? 'tonal' : 'ghost'}
      aria-pressed={locked}
      onClick={onToggle}
    >
      {locked ? <Lock aria-hidden="true" /> : <LockOpen aria-hidden="true" />}
    </IconButton>
  )
}
