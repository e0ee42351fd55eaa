import { MenuButton, type MenuItem } from '../../../kit/menu/MenuButton.tsx'
import { type Lever, leverWords } from './lever-words.ts'

interface PlanOptionsMenuProps {
  readonly planName: string
  readonly planStarted?: boolean
  readonly onLever: (lever: PlanLever) => void
  readonly onOpenDetails?: (() => void) | undefined
}

type PlanLever = Extract<Lever, 'shift' | 'days' | 'off' | 'stop'>

const planLevers: readonly PlanLever[] = ['shift', 'days', 'off', 'stop']

/** What can be done with the plan on the calendar. */
export function PlanOptionsMenu(props: PlanOptionsMenuProps) {
  const { planName, planStarted = true, onLever, onOpenDetails } = props
  const levers = planLevers.map(
    (lever): MenuItem => ({
      key: lever,
      ...leverWords(lever, planName, planStarted),
      dividerBefore: lever === 'stop' || (lever === 'shift' && onOpenDetails !== undefined),
      onSelect: () => onLever(lever),
    }),
  )
  const details: readonly MenuItem[] = onOpenDetails
    ? [{ key: 'details', name: 'Plan details', onSelect: onOpenDetails }]
    : []
  return <MenuButton label="Plan" ariaLabel="Plan options" align="end" items={[...details, ...levers]} />
}
