import {
  ArrowDownRight,
  ArrowLeftFromLine,
  ArrowRight,
  ArrowUpRight,
  CalendarCheck,
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  CircleDashed,
  CircleX,
  Ellipsis,
  Flag,
  Lock,
  type LucideIcon,
  Maximize2,
  Minimize2,
  Plus,
  Repeat2,
  SkipForward,
  TriangleAlert,
  Undo2,
} from 'lucide-react'

const icons = {
  check: Check,
  missed: CircleX,
  moved: ArrowRight,
  skip: SkipForward,
  longer: Maximize2,
  from: ArrowLeftFromLine,
  usual: CalendarCheck,
  warn: TriangleAlert,
  left: ChevronLeft,
  right: ChevronRight,
  down: ChevronDown,
  flag: Flag,
  plus: Plus,
  offPlan: CircleDashed,
  shorter: Minimize2,
  swap: Repeat2,
  easier: ArrowDownRight,
  harder: ArrowUpRight,
  undo: Undo2,
  lock: Lock,
  other: Ellipsis,
} as const satisfies Readonly<Record<string, LucideIcon>>

export type IconName = keyof typeof icons

/** A line icon in the size and colour of the text around it. */
export function Icon({ name }: { readonly name: IconName }) {
  const Drawing = icons[name]
  return <Drawing size="1.125em" aria-hidden="true" />
}
