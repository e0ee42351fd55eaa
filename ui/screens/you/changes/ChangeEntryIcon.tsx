import {
  Calendar,
  Check,
  CircleQuestionMark,
  createLucideIcon,
  Flag,
  Heart,
  type LucideIcon,
  Zap,
} from 'lucide-react'
import type { ChangeIconKind } from './change-log-entry.ts'

const BathroomScale = createLucideIcon('bathroom-scale', [
  ['rect', { key: 'plate', x: 3, y: 3, width: 18, height: 18, rx: 4 }],
  ['path', { key: 'dial', d: 'M7.5 10.5a4.5 4.5 0 0 1 9 0z' }],
  ['path', { key: 'needle', d: 'm12 10.5 1.5-2' }],
])
const FourBars = createLucideIcon('four-bars', [
  ['path', { key: 'bars', d: 'M4 20v-5M9.33 20V9M14.67 20v-8M20 20V4' }],
])

const icons: Readonly<Record<ChangeIconKind | 'check', LucideIcon>> = {
  heart: Heart,
  bolt: Zap,
  scale: BathroomScale,
  flag: Flag,
  bars: FourBars,
  calendar: Calendar,
  asked: CircleQuestionMark,
  check: Check,
}

interface ChangeEntryIconProps {
  readonly kind: ChangeIconKind | 'check'
  readonly className?: string | undefined
}

export function ChangeEntryIcon({ kind, className }: ChangeEntryIconProps) {
  const Icon = icons[kind]
  return (
    <Icon
      size="1em"
      strokeWidth={kind === 'check' ? 2 : 1.5}
      className={className}
      data-icon={kind}
      aria-hidden="true"
    />
  )
}
