import type { ReactNode } from 'react'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { MenuButton, type MenuItem } from '../../../kit/menu/MenuButton.tsx'
import { Text } from '../../../kit/Text.tsx'
import { RideMark } from '../../../parts/marks/RideMark.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import { ActionButton } from './ActionButton.tsx'
import { type ActionSpecs, actionSpecs } from './action-specs.ts'
import styles from './DetailFoot.module.css'
import { type ArrangedActions, arrangeDetailActions, type DetailAction } from './detail-actions.ts'
import type { WorkoutDetailSheetProps } from './detail-props.ts'
import { pastDayWords } from './past-day-words.tsx'
import type { DetailSheet } from './use-detail-sheet.ts'

interface DetailFootProps {
  readonly sheet: DetailSheet
  readonly props: WorkoutDetailSheetProps
  readonly onAdd: () => void
}

/** What can be done with the workout, the next step last. */
export function DetailFoot({ sheet, props, onAdd }: DetailFootProps) {
  const { planned, scheduleActions, settled = false, pastDay = false } = props
  const { shown, picked, canRide } = sheet
  const notNow = props.notToday ?? (props.onRide ? undefined : 'Ride it from Ormelo on your Mac.')
  const way = useWay()
  const isLoaded = shown.loaded !== undefined
  const specs = actionSpecs({
    workout: shown.workout,
    planned,
    schedule: scheduleActions,
    picked,
    canVary: sheet.canVary,
    onCustomize: way.to({ screen: 'customize', workoutId: shown.workout.id }),
    onTakePick: () => sheet.askToReplace('alone'),
    onSimilar: sheet.showSimilar,
    onAdd,
  })
  const available = new Set(Object.keys(specs) as DetailAction[])
  const { lead, beside, leadFilled, menu } = arrangeDetailActions({ available, canRide, picked, settled })
  const button = (action: DetailAction | undefined, filled: boolean) =>
    action && (
      <ActionButton
        action={action}
        spec={specs[action]}
        filled={filled}
        isLoaded={isLoaded}
        planned={planned}
        name={sheet.firstName}
      />
    )
  const { rides = [], error = scheduleActions?.error } = planned?.replace ?? {}
  return (
    <>
      {canRide && !picked && props.rideToday && <p>{props.rideToday}</p>}
      {pastDay ? (
        <Text tone="soft">{pastDayWords(rides, settled)}</Text>
      ) : (
        notNow && <Text tone="soft">{notNow}</Text>
      )}
      {error && <FormAlert>{error}</FormAlert>}
      <Row wrap justify="End">
        {menu.length > 0 && (
          <MenuButton
            label="More"
            variant="ghost"
            size="dialog"
            flush="start"
            side="above"
            items={menuItems(menu, specs, isLoaded)}
          />
        )}
        {scheduleActions?.onWhy && <WhyButton label="Why? A missed ride" onClick={scheduleActions.onWhy} />}
        <span className={styles.space} />
        {button(beside, false)}
        {button(lead, leadFilled)}
        {canRide && (
          <RideButton {...rideWords(sheet, props)} disabled={!isLoaded} onClick={sheet.rideStarter.ride} />
        )}
      </Row>
    </>
  )
}

function RideButton(props: {
  readonly words: ReactNode
  readonly track: string
  readonly primary: boolean
  readonly disabled: boolean
  readonly onClick: () => void
}) {
  return (
    <Button
      size="dialog"
      variant={props.primary ? 'primary' : 'secondary'}
      disabled={props.disabled}
      data-track={props.track}
      onClick={props.onClick}
    >
      <RideMark />
      <span>{props.words}</span>
    </Button>
  )
}

function rideWords({ picked, firstName }: DetailSheet, { planned, rideToday }: WorkoutDetailSheetProps) {
  if (rideToday && !picked) {
    const words = (
      <>
        Ride <em>{firstName}</em> today
      </>
    )
    return { words, track: 'Ride today', primary: false }
  }
  const words = planned ? 'Ride Now' : 'Ride'
  return { words, track: words, primary: true }
}

function menuItems(
  menu: ArrangedActions['menu'],
  specs: ActionSpecs,
  isLoaded: boolean,
): readonly MenuItem[] {
  return menu.flatMap((group, groupIndex) =>
    group.flatMap((action, index) => {
      const spec = specs[action]
      if (!spec) return []
      const { label, line, waits = false, run } = spec
      return {
        key: action,
        name: label,
        line,
        disabled: waits && !isLoaded,
        dividerBefore: groupIndex > 0 && index === 0,
        onSelect: run,
      }
    }),
  )
}
