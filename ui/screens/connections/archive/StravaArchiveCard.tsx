import { type ReactNode, useState } from 'react'
import { formatOnDay, formatRelativeShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import { type ClockStyle, formatClockTime } from '#core/words/measures.ts'
import { formatCount } from '#core/words/numbers.ts'
import { Button } from '../../../kit/Button.tsx'
import { IconButton } from '../../../kit/IconButton.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { ProgressBar } from '../../../kit/ProgressBar.tsx'
import { Text } from '../../../kit/Text.tsx'
import { CopyButton } from '../CopyButton.tsx'
import { type CardIdentity, IntegrationCard, type IntegrationCardProps } from '../cards/IntegrationCard.tsx'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'
import { ridesAddedWords } from '../imports/import-words.ts'
import { Tally } from '../imports/Tally.tsx'
import { ArchiveLinkForm } from './ArchiveLinkForm.tsx'
import styles from './archive.module.css'
import type { StravaArchiveView } from './strava-archive-state.ts'

interface StravaArchiveCardProps {
  readonly view: StravaArchiveView
  readonly loading: boolean
  readonly today: Day
  readonly clock: ClockStyle
  /** Where riders forward Strava's e-mail to. */
  readonly archiveEmail: string | undefined
  readonly canChooseZip: boolean
  /** Ormelo can ask Strava by itself. */
  readonly asksItself: boolean
  /** Another import is under way, so that Strava can't be asked now. */
  readonly blocked: boolean
  /** A sign-in to Strava is kept on this computer. */
  readonly signedIn: boolean
  readonly zipNotArchive: boolean
  /** Why the zip that the rider chose could not be brought in. */
  readonly zipFailure: string | undefined
  readonly askFailed: boolean
  readonly onAsk: () => void
  readonly onWhy: () => void
  readonly onSteps: () => void
  readonly onChooseZip: () => void
  readonly onSendLink: (link: string) => Promise<void>
  readonly onForget: () => void
  readonly onOpenRides?: (() => void) | undefined
}

const identity: CardIdentity = {
  id: 'strava-archive',
  name: 'Strava archive',
  mark: 'S',
  brand: 'strava',
  summary: 'Brings in every ride you’ve uploaded to Strava, back to your first.',
}
const usually = 'Strava emails the download link, usually within a few hours.'

/** The way to all that the rider ever uploaded to Strava. */
export function StravaArchiveCard(props: StravaArchiveCardProps) {
  const [isPasting, setPasting] = useState(false)
  const { content, ...face } = archiveFace(props, () => setPasting(true))
  return (
    <IntegrationCard
      {...identity}
      {...face}
      loading={props.loading}
      beside={
        <IconButton label="What comes in from an archive?" size="sm" onClick={props.onWhy}>
          ?
        </IconButton>
      }
    >
      {props.zipNotArchive && (
        <Note>
          That file isn’t a Strava archive. Choose the zip from Strava’s link: its name starts with{' '}
          <b>export_</b>.
        </Note>
      )}
      <ProblemNotice error={props.zipFailure} />
      {props.askFailed && (
        <Note>
          Asking Strava didn’t work. Ask again, or{' '}
          <LinkButton onClick={props.onSteps}>follow the steps for asking in your browser</LinkButton>.
        </Note>
      )}
      {isPasting ? <ArchiveLinkForm onSend={props.onSendLink} onClose={() => setPasting(false)} /> : content}
    </IntegrationCard>
  )
}

interface ArchiveFace extends Pick<IntegrationCardProps, 'status' | 'detail' | 'actions'> {
  readonly summary?: undefined
  readonly content?: ReactNode
}

function archiveFace(props: StravaArchiveCardProps, onPaste: () => void): ArchiveFace {
  const { view, today, clock, blocked, onAsk } = props
  const dayWords = (day: Day) => formatRelativeShortDate(day, today)
  const ask = (words: string) => (
    <Button disabled={blocked} onClick={onAsk}>
      {words}
    </Button>
  )
  const paste = <Button onClick={onPaste}>Paste the link</Button>
  const ways = (lead?: string) => <LinkRow {...props} lead={lead} onPaste={onPaste} />

  switch (view.state) {
    case 'idle':
      return {
        detail: usually,
        actions: ask('Ask Strava for your archive'),
        content: ways('Already have Strava’s download link or zip?'),
      }
    case 'asking':
      return { status: { tone: 'working', label: 'Asking for your archive…' }, detail: usually }
    case 'waiting':
      return {
        ...(view.opened ? {} : { status: { tone: 'working', label: 'Waiting for Strava' } }),
        detail: view.on && !view.opened && `Asked ${dayWords(view.on)}`,
        content: <Waiting {...props} from={view.from} ways={ways} />,
      }
    case 'importing': {
      const { where, startedAt, progress } = view
      const checked = progress && `${formatCount(progress.done)} of ${formatCount(progress.total)}`
      return {
        status: { tone: 'working', label: 'Bringing rides in' },
        detail:
          where === 'here'
            ? 'From the zip you chose'
            : startedAt && `Started ${formatClockTime(startedAt, clock)}`,
        content: (
          <ProgressBar
            label="Strava activities checked"
            {...(progress ? { value: progress.done, max: progress.total, valueText: checked ?? '' } : {})}
            caption={checked ? `${checked} Strava activities checked` : 'Finding your rides'}
            captionEnd={
              where === 'here'
                ? 'Keep Ormelo open until this finishes'
                : 'You can close Ormelo: its server carries on'
            }
          />
        ),
      }
    }
    case 'done': {
      const { added, present, notRides, failed } = view.report
      return {
        status: { tone: 'settled', label: '✓ Rides in' },
        detail: `${view.on ? `Brought in ${dayWords(view.on)}. ` : ''}Asking again brings in only rides added since.`,
        actions: (
          <>
            {ask('Ask Strava again')}
            {props.signedIn && (
              <Button variant="ghost" flush="end" onClick={props.onForget}>
                Forget Strava sign-in
              </Button>
            )}
          </>
        ),
        content: (
          <>
            <Tally
              counts={[
                [ridesAddedWords(added), added],
                ['already here', present],
                ...(notRides > 0 ? [['left out', notRides] as const] : []),
                ...(failed > 0 ? [['couldn’t be read', failed] as const] : []),
              ]}
            />
            {notRides > 0 && (
              <Text size="small" tone="quiet">
                Left out: walks, runs and activities with no file, such as ones typed in by hand.
              </Text>
            )}
            {props.onOpenRides && added > 0 && (
              <div>
                <Button variant="ghost" flush="start" onClick={props.onOpenRides}>
                  See the rides
                </Button>
              </div>
            )}
          </>
        ),
      }
    }
    case 'failed':
      return {
        summary: undefined,
        status: { tone: 'problem', label: 'Stopped' },
        detail: view.on && `${view.askedOn ? 'Asked' : 'Started'} ${dayWords(view.on)}`,
        content: (
          <>
            <Text>{failureWords(view)}</Text>
            <Row wrap gap={4}>
              {view.failure === 'expired' ? (
                <>
                  {ask('Ask Strava again')}
                  {props.canChooseZip && <ZipButton {...props} />}
                </>
              ) : (
                paste
              )}
            </Row>
          </>
        ),
      }
    case 'limited':
      return {
        summary: undefined,
        detail: view.on && `Asked ${dayWords(view.on)}`,
        actions: ask('Ask Strava again'),
        content: (
          <>
            <Note>
              You’ve already asked Strava for your archive in the past week, and it sends only one a week.
              Paste the link from Strava’s email, or ask Strava again{' '}
              {view.againOn ? formatOnDay(view.againOn, today) : 'in a few days'}.
            </Note>
            {ways()}
          </>
        ),
      }
  }
}

function failureWords({ failure, progress }: Extract<StravaArchiveView, { state: 'failed' }>): string {
  if (failure === 'expired') {
    return 'Strava’s download link stopped working before your rides came in. The links last a week.'
  }
  if (failure === 'not-archive') {
    return 'That link didn’t open a Strava archive. Copy the link from the email’s download button and paste it again.'
  }
  const stopped = progress
    ? `Stopped after ${formatCount(progress.done)} of ${formatCount(progress.total)} activities.`
    : 'Your rides stopped coming in.'
  return `${stopped} Paste the link from Strava’s email again: the rides already in stay, and only the rest comes in.`
}

function Waiting(
  props: StravaArchiveCardProps & {
    readonly from: string | undefined
    readonly ways: (lead?: string) => ReactNode
  },
) {
  const { from, archiveEmail, asksItself, blocked, onAsk } = props
  return (
    <>
      {archiveEmail ? (
        <>
          <Stack gap={2}>
            <p>When Strava’s email arrives, forward it from {from ? <b>{from}</b> : 'any device'} to:</p>
            <Row wrap gap={3}>
              <b className={styles.address}>{archiveEmail}</b>
              <CopyButton text={archiveEmail} label="Copy address" />
            </Row>
            <Text size="small" tone="quiet">
              {from
                ? 'Ormelo knows you by that address. If Strava’s email lands in another mailbox, paste its link instead.'
                : 'Strava usually takes a few hours. Once you forward the email, Ormelo brings the rides in, even while it’s closed.'}
            </Text>
          </Stack>
          {props.ways('Or')}
        </>
      ) : (
        props.ways('When Strava’s email arrives:')
      )}
      <Text size="small" tone="quiet">
        No email from Strava?{' '}
        <LinkButton disabled={asksItself && blocked} onClick={onAsk}>
          {asksItself ? 'Have Ormelo ask for it' : 'See how to ask for it'}
        </LinkButton>
      </Text>
    </>
  )
}

function LinkRow(
  props: StravaArchiveCardProps & { readonly lead: string | undefined; readonly onPaste: () => void },
) {
  return (
    <Row wrap gap={4}>
      {props.lead && (
        <Text as="span" size="small" tone="quiet">
          {props.lead}
        </Text>
      )}
      <Row gap={4}>
        <Button variant="ghost" flush="start" onClick={props.onPaste}>
          Paste the link
        </Button>
        {props.canChooseZip && <ZipButton {...props} />}
      </Row>
    </Row>
  )
}

function ZipButton({ onChooseZip }: Pick<StravaArchiveCardProps, 'onChooseZip'>) {
  return (
    <Button variant="ghost" flush="start" onClick={onChooseZip}>
      Choose the zip…
    </Button>
  )
}

function Note({ children }: { readonly children: ReactNode }) {
  return (
    <p className={styles.note} role="status">
      <span aria-hidden="true">!</span>
      <span>{children}</span>
    </p>
  )
}
