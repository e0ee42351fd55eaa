import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { StageHost } from '../stage/StageHost.tsx'
import { StageLookProvider } from '../stage/stage-look.ts'
import { stepScreens } from '../steps/step-screens.ts'
import { type Run, saveAnswerFailure, useRun } from './use-run.ts'

export function StageRun() {
  const run = useRun('stage')
  return (
    <StageHost
      progress={run.progress}
      moved={run.move > 0}
      opens={run.isFresh}
      notice={<SaveNotice {...run} />}
    >
      <Step {...run} />
    </StageHost>
  )
}

export function ClassicRun() {
  const run = useRun('classic')
  return (
    <StageLookProvider value={{ look: 'classic', notice: <SaveNotice {...run} /> }}>
      <Step {...run} />
    </StageLookProvider>
  )
}

function Step({ step, move, props }: Run) {
  const Screen = stepScreens[step]
  return <Screen key={`${step} ${move}`} {...props} />
}

function SaveNotice({ error, dismissError }: Run) {
  return <FailedNotice failure={saveAnswerFailure} error={error} onDismiss={dismissError} />
}
