import type { ReactNode } from 'react'
import { Button } from '../../../kit/Button.tsx'
import { ButtonChoice } from '../../../kit/form/ButtonChoice.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { IconButton } from '../../../kit/IconButton.tsx'
import { KeyCap } from '../../../kit/KeyCap.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { useWay } from '../../../parts/way/way.ts'
import type { CalendarZoom, Pager, PagerStep } from '../view/week-view.ts'
import styles from './WeekHeader.module.css'
import { WeekHeadWords, type WeekHeadWordsProps } from './WeekHeadWords.tsx'

interface WeekHeaderProps extends Omit<WeekHeadWordsProps, 'openGoal'> {
  readonly zoom: CalendarZoom
  readonly onZoom: (zoom: CalendarZoom) => void
  readonly pager?: Pager | undefined
  readonly onPage: (step: PagerStep) => void
  /** Where the rider is, in a zoom without pages. */
  readonly place?: ReactNode
  readonly onChangeWeek: () => void
  readonly planMenu?: ReactNode
}

const zoomOptions = [
  { value: 'week', label: 'Week', shortcut: 'W' },
  { value: 'month', label: 'Month', shortcut: 'M' },
  { value: 'plan', label: 'Plan', shortcut: 'P' },
] as const

export function WeekHeader(props: WeekHeaderProps) {
  const { head, zoom, onZoom, pager, onPage, hasGoal } = props
  const way = useWay()
  const openGoal = way.to(hasGoal ? { screen: 'goal', change: true } : { screen: 'goal' })
  return (
    <Stack as="header" gap={4}>
      <div className={styles.top}>
        <WeekHeadWords
          head={head}
          today={props.today}
          planOnCard={props.planOnCard}
          reading={props.reading}
          hasGoal={hasGoal}
          openGoal={openGoal}
        />
        <div className={styles.actions}>
          {props.planMenu}
          <Button onClick={props.onChangeWeek}>Change this week…</Button>
          {/* most riders have it, so it stands there before they are known */}
          {openGoal && head?.kind !== 'none' && (
            <Button variant="ghost" flush="end" onClick={openGoal}>
              {hasGoal ? 'Change goal' : 'Set a goal'}
            </Button>
          )}
        </div>
      </div>
      <nav className={styles.places} aria-label="Calendar">
        {pager ? <Pages pager={pager} onPage={onPage} /> : props.place}
        <ButtonChoice aria-label="Zoom" value={zoom} options={zoomOptions} onChange={onZoom} />
      </nav>
    </Stack>
  )
}

function Pages({ pager, onPage }: { readonly pager: Pager; readonly onPage: (step: PagerStep) => void }) {
  const { previous, next, current, label, range } = pager
  return (
    <Row wrap gap={1} className={styles.pages}>
      <IconButton
        label={previous}
        variant="ghost"
        className={styles.first}
        aria-keyshortcuts="ArrowLeft"
        data-track="calendar-previous"
        onClick={() => onPage('previous')}
      >
        <Icon name="left" />
      </IconButton>
      <IconButton
        label={next}
        variant="ghost"
        aria-keyshortcuts="ArrowRight"
        data-track="calendar-next"
        onClick={() => onPage('next')}
      >
        <Icon name="right" />
      </IconButton>
      <p className={styles.place} aria-live="polite">
        <b>{label}</b> <span>{range}</span>
      </p>
      {current && (
        <Button variant="ghost" flush="start" aria-keyshortcuts="T" onClick={() => onPage('current')}>
          {current} <KeyCap>T</KeyCap>
        </Button>
      )}
    </Row>
  )
}
