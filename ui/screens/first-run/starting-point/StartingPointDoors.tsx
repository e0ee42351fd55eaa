import { ArrowRight } from 'lucide-react'
import type { LocalAppsRead } from '#platform/local-apps/local-apps-import.ts'
import { OptionCard } from '../../../kit/form/OptionCard.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { StageAnswers } from '../stage/StageAnswers.tsx'
import { StageHeading, StageLead } from '../stage/StageWords.tsx'
import { doorLineWords } from './imported-ftp-words.ts'
import { StartPage } from './StartPage.tsx'
import type { Door } from './starting-choice.ts'

interface StartingPointDoorsProps {
  readonly read: LocalAppsRead | undefined
  /** Whether rides of this computer can be read at all. */
  readonly rides: boolean
  readonly onChoose: (door: Door) => void
  readonly onBack: (() => void) | undefined
}

const titles: Readonly<Record<Door, string>> = {
  rides: 'Work it out from my rides',
  number: 'I know my FTP',
  new: 'I’m new to this, or coming back',
}

/** The ways to a starting FTP. */
export function StartingPointDoors({ read, rides, onChoose, onBack }: StartingPointDoorsProps) {
  const doors: readonly Door[] = rides ? ['rides', 'number', 'new'] : ['number', 'new']
  return (
    <StartPage ftp={read?.state === 'found' ? read.setFrom : undefined}>
      <StageHeading>How hard should your first rides be?</StageHeading>
      <StageLead>
        Your FTP is about the most power you could hold for an hour. A rough guess is fine.
      </StageLead>
      <Stack gap={3}>
        {doors.map((door) => (
          <OptionCard
            key={door}
            kind="action"
            title={titles[door]}
            description={door === 'rides' && doorLineWords(read)}
            trailing={<ArrowRight size={20} aria-hidden="true" />}
            data-track="onboarding-door"
            data-track-id={door}
            onClick={() => onChoose(door)}
          />
        ))}
      </Stack>
      <StageAnswers onBack={onBack} />
    </StartPage>
  )
}
