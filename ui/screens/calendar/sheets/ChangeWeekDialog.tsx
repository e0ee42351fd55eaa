import { useId } from 'react'
import type { MissedStatus } from '#core/schedule/missed/missed-proposal.ts'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { OptionCard } from '../../../kit/form/OptionCard.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useWay } from '../../../parts/way/way.ts'
import styles from './ChangeWeekDialog.module.css'
import { backWords, type Lever, leverWords } from './lever-words.ts'

interface ChangeWeekDialogProps {
  /** `Week of 5 Jan` */
  readonly weekLabel: string
  /** Of the plan on the calendar, when there is one. */
  readonly planName?: string | undefined
  readonly planStarted: boolean
  readonly paused: MissedStatus['paused']
  readonly onLever: (lever: Lever) => void
  readonly onClose: () => void
}

interface LeverGroup {
  readonly title: string
  readonly levers: readonly Lever[]
  readonly needsPlan?: true
}

const groups: readonly LeverGroup[] = [
  { title: 'The plan', levers: ['shift', 'days', 'stop'], needsPlan: true },
  { title: 'Days off', levers: ['off'] },
  { title: 'Not riding', levers: ['ill', 'injured'], needsPlan: true },
  { title: 'Your schedule', levers: ['usual'] },
]

/** All that a rider can change when a week does not go as planned. */
export function ChangeWeekDialog(props: ChangeWeekDialogProps) {
  const { planName, planStarted, paused, onLever } = props
  const openPlans = useWay().to({ screen: 'plans' })
  const id = useId()
  return (
    <Dialog
      title="Change this week"
      trackAs="Change this week"
      description={props.weekLabel}
      onClose={props.onClose}
    >
      <div className={styles.groups}>
        {groups
          .filter((group) => planName !== undefined || !group.needsPlan)
          .map(({ title, levers }) => (
            <section key={title} aria-labelledby={`${id}${title}`}>
              <h3 id={`${id}${title}`}>{title}</h3>
              {levers.map((lever) => {
                const { name, line } =
                  lever === paused?.reason ? backWords[lever] : leverWords(lever, planName, planStarted)
                return (
                  <OptionCard
                    key={lever}
                    kind="action"
                    size="compact"
                    title={name}
                    description={line}
                    data-track="change-week-lever"
                    data-track-id={lever}
                    onClick={() => onLever(lever)}
                  />
                )
              })}
            </section>
          ))}
        {planName === undefined && openPlans && (
          <p>
            No plan yet. <LinkButton onClick={openPlans}>Start a plan</LinkButton>.
          </p>
        )}
      </div>
    </Dialog>
  )
}
