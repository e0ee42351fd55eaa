import { useRef, useState } from 'react'
import { orLog } from '#core/base/or-log.ts'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { useActionRecorder } from '../../../kit/usage/use-recorders.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { IntegrationLinkPoll, useIntegrationLink } from '../../connections/index.ts'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { BrandDisc } from '../stage/BrandDisc.tsx'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageFine, StageHeading, StageLead } from '../stage/StageWords.tsx'

const failure = 'Couldn’t reach Strava. Check your connection and press Connect Strava again.'

/** The link lives on the server: a rider without an account goes past it. */
export function StravaStep({ next }: FirstRunStepProps) {
  const signedIn = useObservableValue(usePlatform().auth.session).state === 'signedIn'
  return signedIn ? <ConnectStrava next={next} /> : <Skip onShown={next} />
}

function Skip({ onShown }: { readonly onShown: () => void }) {
  useMountEffect(() => {
    onShown()
  })
  return null
}

function ConnectStrava({ next }: Pick<FirstRunStepProps, 'next'>) {
  const { integrations, onboarding } = usePlatform()
  const actions = useOperations<'connect' | 'strava'>()
  const record = useActionRecorder()
  const [connected, setConnected] = useState(false)
  const isDone = useRef(false)
  const link = useIntegrationLink({
    provider: 'strava',
    key: 'connect',
    errorSlot: 'strava',
    operation: 'linkStrava',
    failure,
    link: integrations.linkStrava,
    actions,
    onPolled: (strava) => {
      // the window's focus may ask while another answer is on its way
      if (!isDone.current && isLinked(strava)) finish()
    },
  })
  const finish = () => {
    isDone.current = true
    setConnected(true)
    record('strava.connected')
    const { firstRideId } = onboarding.state.get()
    if (firstRideId) {
      void orLog(integrations.exportRide(firstRideId), '[ormelo:ui] sending the first ride to Strava failed')
    }
  }
  const error = actions.errorOf('strava')

  return (
    <StagePage picture={<BrandDisc />} wash="dusk">
      <StageHeading key={String(connected)}>
        {connected ? 'Strava is connected' : 'Send your rides to Strava?'}
      </StageHeading>
      {!connected && <StageLead>Each ride goes to Strava when you finish it, this one included.</StageLead>}
      {link.waiting && !connected && <p role="status">Waiting for Strava…</p>}
      <IntegrationLinkPoll link={link} />
      <FailedNotice failure={failure} error={error} onDismiss={() => actions.dismiss('strava')} />
      {connected ? (
        <StageAnswers>
          <StagePrimaryButton onClick={next}>Continue</StagePrimaryButton>
        </StageAnswers>
      ) : (
        <StageAnswers under={<StageFine>Strava opens in your browser to ask your permission.</StageFine>}>
          <StagePrimaryButton onClick={() => void link.connect()} loading={actions.isPending('connect')}>
            Connect Strava
          </StagePrimaryButton>
          <Button variant="ghost" size="large" flush="start" onClick={next}>
            Not now
          </Button>
        </StageAnswers>
      )}
    </StagePage>
  )
}

function isLinked(strava: Integration | undefined): boolean {
  return strava !== undefined && !strava.revokedAt
}
