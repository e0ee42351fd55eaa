import { useState } from 'react'
import type { SiteSummary } from '#core/contract/account-calls.ts'
import type { SiteImportStatus } from '#core/contract/records/session-state.ts'
import type { LocalAppsRead } from '#platform/local-apps/local-apps-import.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { useFirstRunRecorder } from '../flow/use-first-run-recorder.ts'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StageFine, StageHeading } from '../stage/StageWords.tsx'
import { FtpGoalNote } from './FtpGoalNote.tsx'
import { FtpRangeBar } from './FtpRangeBar.tsx'
import { ImportLine } from './ImportLine.tsx'
import { describeImportedFtp, doorLineWords } from './imported-ftp-words.ts'
import { type RampTestDay, RampTestOffer } from './RampTestOffer.tsx'
import { StartPage } from './StartPage.tsx'
import { type DoorProps, foundStart } from './starting-choice.ts'

interface RidesDoorProps extends DoorProps {
  readonly read: LocalAppsRead
  /** The sites that the rider can sign in to. */
  readonly sites: readonly SiteSummary[]
  readonly onSignIn: (site: SiteSummary) => void
  /** macOS kept Ormelo from reading Zwift's folder. */
  readonly refusedOnMac: boolean
  /** An import that began here, with its site's name. */
  readonly imported: { readonly name: string; readonly status: SiteImportStatus } | undefined
}

const underWay: readonly SiteImportStatus['state'][] = ['listing', 'importing', 'ready']

/** An FTP worked out from the rides that other applications keep on this computer. */
export function RidesDoor(props: RidesDoorProps) {
  const { read, sites, onSignIn, refusedOnMac, imported, onDone, onBack, onChangeGoal, saving, error } = props
  const record = useFirstRunRecorder()
  const [rampTest, setRampTest] = useState<RampTestDay>()
  const isImporting = imported !== undefined && underWay.includes(imported.status.state)
  const choose = (choice: string) => record('rides-door.choice', { choice })
  const signIns =
    !isImporting &&
    sites.map((site) => (
      <Button
        key={site.id}
        size="large"
        onClick={() => {
          choose(`sign-in-${site.id}`)
          onSignIn(site)
        }}
      >
        Sign in to {site.name}
      </Button>
    ))
  const anotherWay = () => {
    choose('another-way')
    onBack()
  }
  const found = read.state === 'found' ? read : undefined
  return (
    <StartPage ftp={found?.setFrom}>
      <StageHeading>Work it out from my rides</StageHeading>
      {found && (
        <>
          <FtpRangeBar label="Your FTP is likely" range={{ ...found.range, setFrom: found.setFrom }} />
          <StageFine>{describeImportedFtp(found)}</StageFine>
          <FtpGoalNote ftp={found.setFrom} onChangeGoal={onChangeGoal} />
          <RampTestOffer door="rides" value={rampTest} onChange={setRampTest} />
        </>
      )}
      {!found && <NothingFound read={read} refusedOnMac={refusedOnMac} />}
      {imported && <ImportLine {...imported} />}
      {error && <FormAlert>{error}</FormAlert>}
      <StageAnswers onBack={onBack}>
        {found && (
          <StagePrimaryButton
            loading={saving}
            onClick={() => {
              choose('use')
              onDone({ point: foundStart(found), rampTest })
            }}
          >
            Use {found.setFrom} W
          </StagePrimaryButton>
        )}
        {signIns}
        {!found &&
          (isImporting ? (
            <StagePrimaryButton onClick={anotherWay}>Choose another way in</StagePrimaryButton>
          ) : (
            <Button variant="ghost" size="large" flush="start" onClick={anotherWay}>
              Choose another way in
            </Button>
          ))}
      </StageAnswers>
    </StartPage>
  )
}

function NothingFound({ read, refusedOnMac }: Pick<RidesDoorProps, 'read' | 'refusedOnMac'>) {
  if (read.state === 'reading') return <LoadingLine>{doorLineWords(read)}</LoadingLine>
  return (
    <StageFine>
      {refusedOnMac
        ? 'To use your Zwift rides, allow Ormelo under Files and Folders in System Settings.'
        : 'Ormelo found too few rides with power here.'}
    </StageFine>
  )
}
