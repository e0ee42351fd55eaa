import { Button } from '../../../kit/Button.tsx'
import { Columns } from '../../../kit/Columns.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { Stack } from '../../../kit/Layout.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Screen } from '../../../kit/Screen.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { useIsPlanPaused } from '../../../parts/services/use-is-plan-paused.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { Route } from '../../../parts/way/routes.ts'
import { useWay } from '../../../parts/way/way.ts'
import { StudiesList } from '../../../parts/why/StudiesList.tsx'
import { studies } from '../../../parts/why/studies.ts'
import { describeAnswer } from '../changes/describe-answer.ts'
import { useChangesList } from '../changes/use-changes-list.ts'
import { useBaselineReport } from '../numbers/use-baseline-report.ts'
import styles from './HowItWorksScreen.module.css'
import { LoopPicture } from './LoopPicture.tsx'
import { loopStations } from './loop-stations.ts'

interface Sentence {
  readonly words: string
  readonly link?: { readonly words: string; readonly to: Route }
}

const sentences: readonly Sentence[] = [
  {
    words: 'Ormelo measures you. Every number comes with a range and how sure it is.',
    link: { words: 'See your fitness', to: { screen: 'you' } },
  },
  { words: 'It listens. How a ride felt counts as much as the sensors.' },
  {
    words: 'It plans to your goal and your real week.',
    link: { words: 'See your schedule', to: { screen: 'yourWeek' } },
  },
  { words: 'It watches every ride and night, suggests changes and says why. You decide.' },
  {
    words: 'It shows you what changed, even when nothing did.',
    link: { words: 'See what changed', to: { screen: 'changes' } },
  },
]

/** How Ormelo trains a rider, told in that rider's own numbers, and the research behind it. */
export function HowItWorksScreen() {
  const way = useWay()
  return (
    <Screen
      titleId="how-it-works-title"
      title="How Ormelo works"
      kicker={
        <Button variant="ghost" flush="start" onClick={() => way.back({ screen: 'settings' })}>
          ‹ Back
        </Button>
      }
    >
      <Columns
        first={
          <>
            <Surface as="section" aria-label="The loop">
              <YourLoop />
            </Surface>
            <Surface as="section" title="In five sentences">
              <ol className={styles.sentences}>
                {sentences.map(({ words, link }) => (
                  <li key={words}>
                    <p>
                      {words} {link && <LinkButton onClick={way.to(link.to)}>{link.words}</LinkButton>}
                    </p>
                  </li>
                ))}
              </ol>
            </Surface>
          </>
        }
        second={
          <Surface as="section" title="The studies behind Ormelo">
            <Stack gap={4}>
              <Text size="small" tone="quiet">
                Each rule names its study where it’s used; here they all are in one place. Where no study is
                behind a rule, Ormelo says so in “Why?”.
              </Text>
              <StudiesList studies={Object.values(studies)} />
            </Stack>
          </Surface>
        }
      />
    </Screen>
  )
}

function YourLoop() {
  const { athlete, schedule } = usePlatform()
  const { report, failed } = useBaselineReport()
  const { read } = useChangesList()
  const settings = useObservableValue(athlete.settings)
  const isLoaded = useObservableValue(athlete.loaded)
  const plan = useObservableValue(schedule.active)
  const isPaused = useIsPlanPaused()
  const today = useToday()
  const entries = read.state === 'read' ? read.entries : []
  const stations = loopStations({
    athlete: settings,
    ftpRange: report?.ftp?.now,
    plan,
    isPaused,
    answeredAt: entries.flatMap((entry) =>
      entry.kind === 'answer' && describeAnswer(entry.event)?.you ? [entry.event.at] : [],
    ),
    today,
  })
  const isKnown = isLoaded && (settings.ftpSetAt !== undefined || report !== undefined || failed)
  return (
    // keeps its place until it is known where the rider stands
    <div className={styles.loop} data-waits={!isKnown || undefined}>
      <LoopPicture goal="Your fitness" stations={stations} />
    </div>
  )
}
