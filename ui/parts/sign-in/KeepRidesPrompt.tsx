import { useState } from 'react'
import { Button } from '../../kit/Button.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { InfoCard } from '../../kit/InfoCard.tsx'
import { usePlatform } from '../services/use-platform.tsx'
import { deviceWord } from './device-word.ts'
import { KeepRidesDialog } from './KeepRidesDialog.tsx'

interface KeepRidesPromptProps {
  readonly title?: string
  readonly description?: string
  readonly trackAs?: string
}

/** Offers an account, where there can be one, to a rider whose data is on this computer alone. */
export function KeepRidesPrompt({
  title = 'Keep your rides safe',
  description,
  trackAs = 'you-sign-in',
}: KeepRidesPromptProps) {
  const { auth, info } = usePlatform()
  const session = useObservableValue(auth.session)
  const [isOpen, setOpen] = useState(false)
  if (session.state !== 'device' || !info.hasServer) return null
  return (
    <>
      <InfoCard
        title={title}
        description={
          description ??
          `With an account, you won’t lose your rides or your plan if anything happens to this ${deviceWord(info)}. You can have both on your other computers too.`
        }
        actions={
          <Button data-track={trackAs} onClick={() => setOpen(true)}>
            Sign in or make an account
          </Button>
        }
      />
      {isOpen && <KeepRidesDialog onClose={() => setOpen(false)} />}
    </>
  )
}
