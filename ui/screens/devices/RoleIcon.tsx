import { createLucideIcon, Gauge, Heart, type LucideIcon, Zap } from 'lucide-react'
import type { DeviceRole } from '#core/devices/records.ts'

const CrankWheel = createLucideIcon('crank-wheel', [
  ['circle', { cx: '12', cy: '12', r: '5', key: 'wheel' }],
  ['path', { d: 'M6 4.5 18 19.5', key: 'arms' }],
  ['path', { d: 'M3 4.5h6', key: 'upper-pedal' }],
  ['path', { d: 'M15 19.5h6', key: 'lower-pedal' }],
])
const TrainerStand = createLucideIcon('trainer-stand', [
  ['circle', { cx: '12', cy: '9', r: '6.5', key: 'flywheel' }],
  ['path', { d: 'M6 21 12 9l6 12', key: 'legs' }],
  ['path', { d: 'M3.5 21h5', key: 'left-foot' }],
  ['path', { d: 'M15.5 21h5', key: 'right-foot' }],
])
const Puck = createLucideIcon('puck', [
  ['rect', { x: '6', y: '3', width: '12', height: '18', rx: '6', key: 'case' }],
  ['circle', { cx: '12', cy: '8.75', r: '1.75', key: 'upper' }],
  ['circle', { cx: '12', cy: '15.25', r: '1.75', key: 'lower' }],
])

const icons: Readonly<Record<DeviceRole, LucideIcon>> = {
  powerSource: Zap,
  cadenceSource: CrankWheel,
  hrSource: Heart,
  speedSource: Gauge,
  trainerControl: TrainerStand,
  controller: Puck,
}

export function RoleIcon({ role }: { readonly role: DeviceRole }) {
  const Drawing = icons[role]
  return <Drawing size={18} strokeWidth={1.75} aria-hidden="true" />
}
