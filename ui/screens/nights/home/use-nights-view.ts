import { addDays, type Day } from '#core/base/days.ts'
import { type NightsRange, nightsRangeDays } from '#core/nights/nights-data.ts'
import { useStateWithLatest } from '../../../kit/hooks/use-state-with-latest.ts'

export interface NightsView {
  readonly range: NightsRange
  /** The last day shown; absent while the rider has not moved. */
  readonly end?: Day
}

export type OnViewChange = (view: { readonly range: NightsRange; readonly day?: Day }) => void

export interface NightsViewControl {
  readonly range: NightsRange
  readonly end: Day
  readonly setRange: (range: NightsRange) => void
  readonly step: (direction: -1 | 1) => void
  readonly canStepForward: boolean
}

/** The range and the end of what a nights screen shows, told to the address at every change. */
export function useNightsView(options: {
  readonly initial: NightsView
  readonly today: Day
  /** Where it ends until the rider moves. */
  readonly latest: Day
  readonly onViewChange: OnViewChange
}): NightsViewControl {
  const { initial, today, latest, onViewChange } = options
  const [view, change, latestView] = useStateWithLatest(initial)
  // an address may name a day that is still to come
  const endOf = ({ end = latest }: NightsView) => (end > today ? today : end)
  const show = (next: Required<NightsView>) => {
    change(() => next)
    onViewChange({ range: next.range, ...(next.end === today ? {} : { day: next.end }) })
  }
  return {
    range: view.range,
    end: endOf(view),
    setRange: (range) => show({ range, end: endOf(latestView()) }),
    step(direction) {
      const { range } = latestView()
      const end = addDays(endOf(latestView()), direction * nightsRangeDays[range])
      show({ range, end: end > today ? today : end })
    },
    canStepForward: endOf(view) < today,
  }
}
