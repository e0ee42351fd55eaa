import { createLucideIcon, Gauge, Heart, type LucideIcon, Zap } from 'lucide-react'
import type { DeviceRole } from '#core/devices/records.ts'

const CrankWheel = createLucideIcon('crank-wheel', [
  ['circle', { cx: '9.5', cy: '14.5', r: '6.5', key: 'wheel' }],
  ['circle', { cx: '9.5', cy: '14.5', r: '1.25', key: 'axle' }],
  ['path', { d: 'M10.6 13.4 18 6', key: 'arm' }],
  ['path', { d: 'm15.5 3.5 5 5', key: 'pedal' }],
])
const TrainerStand = createLucideIcon('trainer-stand', [
  ['circle', { cx: '12', cy: '9', r: '6', key: 'flywheel' }],
  ['circle', { cx: '12', cy: '9', r: '1.25', key: 'axle' }],
  ['path', { d: 'M12 10.5V20', key: 'post' }],
  ['path', { d: 'M4 20h16', key: 'feet' }],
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
