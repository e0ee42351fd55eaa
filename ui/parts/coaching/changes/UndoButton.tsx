import { Button } from '../../../kit/Button.tsx'
import { Icon } from '../../../kit/Icon.tsx'

interface UndoButtonProps {
  readonly onUndo: () => void
  readonly pending?: boolean | undefined
}

export function UndoButton({ onUndo, pending = false }: UndoButtonProps) {
  return (
    <Button loading={pending} data-track="undo-change" onClick={onUndo}>
      {!pending && <Icon name="undo" />}
      Undo
    </Button>
  )
}
