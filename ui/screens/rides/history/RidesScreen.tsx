/*
 * Switches between the list of rides and the review of one. Two hooks carry the state: one holds
 * the list with its filter and error, the other the opened ride, its failure and the functions
 * that the rows call. The list stays mounted but hidden while a ride is open or arriving, so its
 * state is still there on return. Below the filter bar, the list's message and its rows are
 * separate parts that read the same list, each deciding for itself whether to show.
 */
import { Activity } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { countNoun, formatCount } from '#core/words/numbers.ts'
import { Button } from '../../../kit/Button.tsx'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { type GridLayout, LongGrid } from '../../../kit/list/LongGrid.tsx'
import { MoreItems } from '../../../kit/list/MoreItems.tsx'
import { NoMatches } from '../../../kit/list/NoMatches.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { Screen } from '../../../kit/Screen.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { describeRoute } from '../../../parts/way/route-words.ts'
import type { Route } from '../../../parts/way/routes.ts'
import { useWay } from '../../../parts/way/way.ts'
import { KeyedRideReview } from '../review/RideReview.tsx'
import { RideRow } from './RideRow.tsx'
import { RidesFilterBar } from './RidesFilterBar.tsx'
import styles from './RidesScreen.module.css'
import { isRideFilterActive, noRidesFilter } from './rides-filter.ts'
import { type OpenedRidePlace, openFailure, rideOf, useOpenedRide, withRide } from './use-opened-ride.ts'
import { listFailure, type RideList, useRideList } from './use-ride-list.ts'

interface RidesScreenProps {
  /** The one that the rider came for. */
  readonly openRideId?: EntityId | undefined
}

/** Every ride, newest first, and the review of one in the list's place. */
export function RidesScreen({ openRideId }: RidesScreenProps) {
  const way = useWay()
  // There may be no way to that screen; the result is then empty and the button is left out, here
  // and in the empty state.
  const bringRides = way.to({ screen: 'integrations', section: 'rides' })
  const list = useRideList()
  const place = useOpenedRide()
  const { opened, close } = place
  // from the ride that the rider came for, the way back leads to where they came from
  const cameFrom =
    openRideId && openRideId === opened?.ride.id && way.from?.screen !== 'history' ? way.from : undefined
  // Used only when cameFrom is set; otherwise the back button just closes the review. If the route
  // they came from names a ride itself, that ride is taken out of it and the route replaces the
  // current one. Any other route is an ordinary step back, with the history given as its target.
  const leadBack = (from: Route) => {
    // the ride that they looked at there, and rode again, is not what they go back to
    if (rideOf(from)) way.replace(withRide(from, undefined))
    else way.back({ screen: 'history' })
  }
  const closeDeleted = () => {
    close()
    // there is no row to go on from
    place.frame.current?.querySelector('h1')?.focus({ preventScroll: true })
  }
  // Activity hides the list without unmounting it, so local state and DOM are kept, while its
  // effects are cleaned up and run again when it shows. A failure to open a ride appears inside
  // the list, above the rows.
  return (
    <div ref={place.frame}>
      {/* who came for a ride sees that ride first, not the list behind it */}
      <Activity mode={opened || place.isArriving ? 'hidden' : 'visible'}>
        <Screen
          titleId="history-title"
          title="Rides"
          lead={<Count list={list} />}
          actions={bringRides && <Button onClick={bringRides}>Bring rides…</Button>}
        >
          <RidesFilterBar filter={list.filter} onChange={list.changeFilter} />
          <FailedNotice failure={openFailure} error={place.error} onDismiss={place.dismissError} />
          <ListState list={list} />
          <Rows list={list} place={place} />
          <MoreItems list={list} label="Show more" />
        </Screen>
      </Activity>
      {place.isArriving && <LoadingLine>Opening the ride…</LoadingLine>}
      {opened && (
        <KeyedRideReview
          {...opened}
          backLabel={cameFrom ? `‹ Back to ${describeRoute(cameFrom).title}` : '‹ Rides'}
          onBack={cameFrom ? () => leadBack(cameFrom) : close}
          onDeleted={closeDeleted}
        />
      )}
    </div>
  )
}

/**
 * The status element is there from the start and stays empty until a total above zero is known, so
 * the count is announced when it arrives or changes.
 */
function Count({ list: { listed } }: { readonly list: RideList }) {
  return (
    <span role="status" className={styles.count}>
      {listed && listed.total > 0 && countNoun(listed.total, 'ride', 'rides', formatCount)}
    </span>
  )
}

/**
 * Shows at most one message, and the order of the checks decides which: an error first, then
 * loading, then nothing if there are rides. A total of 0 is explained last, as no match when a
 * filter is active and as an empty history when none is.
 */
function ListState({ list }: { readonly list: RideList }) {
  const way = useWay()
  const pickWorkout = way.to({ screen: 'workouts' })
  const bringRides = way.to({ screen: 'integrations', section: 'rides' })
  const { listed, error } = list
  // An error doesn't clear the rows: if a list was loaded before, Rows still draws it under this
  // notice.
  if (error) return <FailedNotice failure={listFailure} error={error} onRetry={list.reload} />
  if (!listed) {
    return (
      <Surface
        padding="none"
        role="status"
        aria-busy="true"
        aria-label="Loading rides"
        className={styles.loading}
      >
        <span />
        <span />
        <span />
      </Surface>
    )
  }
  if (listed.total > 0) return null
  // This asks the filter that belongs to the loaded result, not the one in the bar. The two can
  // differ while a new filter is loading, and the message has to fit the result that is on screen.
  if (isRideFilterActive(listed.filter)) {
    return (
      <NoMatches title="No rides match" onClear={() => list.changeFilter(noRidesFilter)}>
        Try another name, or every place.
      </NoMatches>
    )
  }
  // Either button may be missing when its screen can't be reached from here.
  return (
    <EmptyState
      title="No rides yet"
      action={
        <Row wrap align="Stretch" justify="Center">
          {pickWorkout && (
            <Button variant="primary" onClick={pickWorkout}>
              Pick a workout
            </Button>
          )}
          {bringRides && <Button onClick={bringRides}>Bring rides…</Button>}
        </Row>
      }
    >
      Rides you save show up here, and so do the ones you bring from other apps.
    </EmptyState>
  )
}

/**
 * Draws nothing while loading or at a total of 0, where ListState speaks instead. The grid gets
 * the total apart from the items, since the list is loaded in portions and can hold fewer than
 * there are. RideRow is memoized, so open and rowShown are passed on as they are rather than
 * wrapped in new functions.
 */
function Rows(props: { readonly list: RideList; readonly place: OpenedRidePlace }) {
  const { list, place } = props
  const { listed } = list
  if (!listed || listed.total === 0) return null
  return (
    <Surface padding="none" className={styles.rows}>
      <LongGrid
        label="Rides"
        items={listed.items}
        total={listed.total}
        layoutFor={layoutFor}
        draw={(ride) => <RideRow ride={ride} onOpen={place.open} onShown={place.rowShown} />}
      />
    </Surface>
  )
}

/** The rows' style sheet changes its layout at the same widths. */
function layoutFor(width: number): GridLayout {
  // A width of 673 gives rows of 84 and a width of 672 gives 120. Changing the limit or a height
  // here needs the same change in the style sheet, or the rows no longer fit the space laid out
  // for them.
  const rowHeight = width > 672 ? 84 : 120
  return { columns: 1, rowHeight, gap: 0 }
}
