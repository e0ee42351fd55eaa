import type { InjuryLevel } from '#core/schedule/missed/missed-proposal.ts'
import { injuryLevels } from '#core/words/missed/missed-words.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { Notice } from '../../../kit/Notice.tsx'

interface InjuredDialogProps {
  readonly pending?: InjuryLevel | undefined
  readonly error?: string | undefined
  readonly onAnswer: (level: InjuryLevel) => void
  readonly onClose: () => void
}

const levels: readonly InjuryLevel[] = ['not_riding', 'easy_only', 'anything']

export function InjuredDialog({ pending, error, onAnswer, onClose }: InjuredDialogProps) {
  return (
    <Dialog
      size="ask"
      title="Injured: what can you ride right now?"
      trackAs="Injured: what can you ride right now?"
      dismissible={pending === undefined}
      onClose={onClose}
    >
      <Stack>
        {error && <Notice tone="error">{error}</Notice>}
        {levels.map((level) => (
          <Button
            key={level}
            size="large"
            loading={pending === level}
            disabled={pending !== undefined}
            onClick={() => onAnswer(level)}
          >
            {injuryLevels[level]}
          </Button>
        ))}
      </Stack>
    </Dialog>
  )
}
