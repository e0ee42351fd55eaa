import { useState } from 'react'
import type { Assistant, AssistantList } from '#core/contract/records/sign-in-records.ts'
import { ConfirmDialog } from '../../../kit/dialog/ConfirmDialog.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { KeepRidesDialog } from '../../../parts/sign-in/KeepRidesDialog.tsx'
import { AssistantsCard, type AssistantsRead } from './AssistantsCard.tsx'

/** The assistants that read the rider's training, and the end of that. */
export function Assistants({ nowMs }: { readonly nowMs: number }) {
  const { auth, info, integrations } = usePlatform()
  const { clock } = useUnits()
  const session = useObservableValue(auth.session)
  const [read, setRead] = useState<AssistantsRead>({ state: 'loading' })
  const [gone, setGone] = useState<readonly string[]>([])
  const [focusId, setFocusId] = useState<string>()
  const [isAddingEmail, setAddingEmail] = useState(false)
  const [ending, setEnding] = useState<Ending>()
  const hasAccount = session.state === 'signedIn'

  const load = async () => {
    setRead({ state: 'loading' })
    try {
      setRead({ state: 'loaded', ...(await integrations.assistants()) })
    } catch (error) {
      console.error('[ormelo:ui] could not load the assistants', error)
      setRead({ state: 'failed' })
    }
  }
  useMountEffect(() => {
    if (hasAccount) void load()
  })

  const disconnect = async (assistant: Assistant) => {
    setEnding({ assistant, busy: true })
    try {
      await integrations.disconnectAssistant(assistant.id)
    } catch (error) {
      console.error('[ormelo:ui] could not disconnect an assistant', error)
      const words = `${assistant.name} is still connected. Try again in a moment.`
      setEnding({ assistant, busy: false, error: words })
      return
    }
    setEnding(undefined)
    setGone((names) => [assistant.name, ...names])
    if (read.state !== 'loaded') return
    setRead({ ...read, assistants: read.assistants.filter(({ id }) => id !== assistant.id) })
    setFocusId(neighbourOf(assistant, read.assistants)?.id ?? 'gone')
  }

  return (
    <>
      <AssistantsCard
        read={hasAccount ? read : { state: 'noAccount' }}
        nowMs={nowMs}
        clock={clock}
        gone={gone}
        focusId={focusId}
        onDisconnect={(assistant) => {
          setFocusId(undefined)
          setEnding({ assistant, busy: false })
        }}
        onRetry={() => void load()}
        onAddEmail={info.hasServer ? () => setAddingEmail(true) : undefined}
      />
      {isAddingEmail && <KeepRidesDialog onClose={() => setAddingEmail(false)} />}
      {ending && (
        <ConfirmDialog
          title={`Disconnect ${ending.assistant.name}?`}
          trackAs="Disconnect assistant"
          description={`${ending.assistant.name} will no longer be able to read your training.${
            ending.assistant.canChangeCalendar ? ' Changes it made to your calendar stay.' : ''
          }`}
          primary={{ label: 'Disconnect', onClick: () => void disconnect(ending.assistant) }}
          secondary={{ label: 'Cancel', onClick: () => setEnding(undefined) }}
          busy={ending.busy}
          error={ending.error}
        />
      )}
    </>
  )
}

interface Ending {
  readonly assistant: Assistant
  readonly busy: boolean
  readonly error?: string
}

/** Who stands in the place of one that goes: the next, else the one before. */
function neighbourOf(assistant: Assistant, assistants: AssistantList['assistants']): Assistant | undefined {
  const index = assistants.findIndex(({ id }) => id === assistant.id)
  return assistants[index + 1] ?? assistants[index - 1]
}
