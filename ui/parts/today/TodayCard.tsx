import { Fragment, type ReactNode, useId } from 'react'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { hasHeartSteps } from '#core/training/heart/heart-step-setup.ts'
import { type PowerZoneNumber, powerZones } from '#core/training/zones.ts'
import { formatRideMinutes, unbrokenLengths } from '#core/words/durations.ts'
import { Button } from '../../kit/Button.tsx'
import { classes } from '../../kit/classes.ts'
import { FigureText } from '../../kit/FigureText.tsx'
import { Text } from '../../kit/Text.tsx'
import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'
import { RideMark } from '../marks/RideMark.tsx'
import { ZoneDot } from '../marks/ZoneDot.tsx'
import { WorkoutProfile } from '../profile/WorkoutProfile.tsx'
import { HeartBadge } from './HeartBadge.tsx'
import { PlannedInstead, type SwapRide } from './PlannedInstead.tsx'
import styles from './TodayCard.module.css'

interface TodayRide {
  readonly name: string
  /** The heading, when it is not the workout's own name. */
  readonly title?: string
  readonly zone?: PowerZoneNumber
  readonly zoneLabel?: string
  readonly minutes?: number
  readonly steps?: readonly WorkoutStep[]
  /** In place of the drawing of the steps. */
  readonly graph?: ReactNode
  readonly structure?: string
  readonly description?: string
  readonly facts?: readonly { readonly label: string; readonly value: string }[]
}

interface TodayCardProps {
  /** Absent on a rest day. */
  readonly ride?: TodayRide
  readonly rest?: { readonly title?: string; readonly words?: ReactNode }
  readonly chips?: readonly ReactNode[]
  readonly reason?: ReactNode
  readonly done?: boolean
  readonly link?: ReactNode
  readonly question?: {
    readonly words: string
    readonly planned: SwapRide
    readonly instead: SwapRide
    readonly note?: ReactNode
  }
  /** In place of the buttons that ride. */
  readonly actions?: ReactNode
  readonly unlit?: boolean
  readonly onRide?: () => void
  readonly onSteps?: () => void
  readonly headingLevel?: 2 | 3
  readonly onOpen?: { readonly open: () => void; readonly words: string }
  readonly children?: ReactNode
}

/** Today's ride with all it takes to start it, or the day's rest. */
export function TodayCard(props: TodayCardProps) {
  return props.ride ? <RideDay {...props} ride={props.ride} /> : <RestDay {...props} />
}

function RestDay({ rest = {}, chips, link, reason, actions, headingLevel = 2, children }: TodayCardProps) {
  const id = useId()
  const Heading = `h${headingLevel}` as const
  const { title = 'Rest', words } = rest
  return (
    <article aria-labelledby={id} className={styles.card}>
      <MetaLine items={chips ?? ['Today, rest']} link={link} />
      <Heading id={id} className={title.length > 24 ? styles.sentence : styles.title}>
        {title}
      </Heading>
      {reason && <p className={styles.reason}>{reason}</p>}
      {words && <p className={styles.words}>{words}</p>}
      {children}
      {actions && <div className={styles.actions}>{actions}</div>}
    </article>
  )
}

function RideDay({ ride, ...props }: TodayCardProps & { readonly ride: TodayRide }) {
  const { done = false, question, reason, onOpen, headingLevel = 2 } = props
  const id = useId()
  const Heading = `h${headingLevel}` as const
  const name = ride.title === undefined ? ride.name : unbrokenLengths(ride.title)
  return (
    <article
      aria-labelledby={id}
      className={classes(styles.card, done && styles.done, onOpen && styles.openable)}
    >
      <MetaLine items={metaItems(ride, props)} link={props.link} />
      {question ? (
        <>
          <Heading id={id} className={styles.sentence}>
            {question.words}
          </Heading>
          <PlannedInstead {...question} tone="card" />
        </>
      ) : (
        <div>
          <Heading id={id} className={classes(styles.title, !ride.title && styles.workoutName)}>
            {onOpen ? (
              <button type="button" className={styles.open} data-track="workout" onClick={onOpen.open}>
                {name}
                <VisuallyHidden>, {onOpen.words}</VisuallyHidden>
              </button>
            ) : (
              name
            )}
          </Heading>
          {ride.title && ride.title !== ride.name && <p className={styles.byname}>{ride.name}</p>}
        </div>
      )}
      {reason && <p className={styles.reason}>{reason}</p>}
      {ride.structure && <Text size="label">{ride.structure}</Text>}
      {ride.description && <p className={styles.words}>{ride.description}</p>}
      {ride.graph ??
        (ride.steps && ride.steps.length > 0 && <WorkoutProfile steps={ride.steps} size="large" />)}
      <footer className={styles.foot}>
        {ride.facts && ride.facts.length > 0 && <Facts facts={ride.facts} />}
        <RideActions {...props} ride={ride} />
      </footer>
      {props.children}
    </article>
  )
}

function metaItems(
  ride: TodayRide,
  { chips, done = false, unlit = false }: TodayCardProps,
): readonly ReactNode[] {
  const said = chips ?? [
    ride.minutes === undefined ? 'Today' : `Today, ${formatRideMinutes(ride.minutes)}`,
    ...(ride.steps && hasHeartSteps(ride.steps) ? [<HeartBadge key="heart" words="Heart rate" />] : []),
  ]
  if (ride.zone === undefined || unlit) return said
  const zone = (
    <span key="zone" className={styles.zone}>
      <ZoneDot zone={ride.zone} />
      {ride.zoneLabel ?? powerZones[ride.zone - 1]?.name}
    </span>
  )
  return done ? [...said, zone] : [zone, ...said]
}

function MetaLine({ items, link }: { readonly items: readonly ReactNode[]; readonly link?: ReactNode }) {
  if (items.length === 0 && !link) return null
  return (
    <div className={styles.meta}>
      {items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the items of one line have no identity but their place
        <Fragment key={index}>
          {index > 0 && <span aria-hidden="true">·</span>}
          <span>{item}</span>
        </Fragment>
      ))}
      {link && <span className={styles.link}>{link}</span>}
    </div>
  )
}

function RideActions({
  ride,
  done,
  actions,
  onRide,
  onSteps,
}: TodayCardProps & { readonly ride: TodayRide }) {
  if (actions) return <div className={styles.actions}>{actions}</div>
  if (done) return null
  return (
    <div className={styles.actions}>
      {onSteps && (
        <Button variant="ghost" size="large" onClick={onSteps}>
          Every step
        </Button>
      )}
      {onRide && (
        <Button variant="primary" size="large" data-track="ride" onClick={onRide}>
          <RideMark />
          {ride.title ? 'Ride' : `Ride ${ride.name}`}
        </Button>
      )}
    </div>
  )
}

function Facts({ facts }: { readonly facts: NonNullable<TodayRide['facts']> }) {
  return (
    <dl className={styles.facts}>
      {facts.map(({ label, value }) => (
        <div key={label} className={styles.fact}>
          <dt>{label}</dt>
          <dd>
            <FigureText value={value} />
          </dd>
        </div>
      ))}
    </dl>
  )
}
