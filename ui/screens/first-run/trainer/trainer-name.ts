import { type TrainerFamily, trainerFamilyOf } from '#core/contract/records/trainer-family.ts'

const makers: Partial<Record<TrainerFamily, string>> = {
  'wahoo-kickr': 'Wahoo',
  tacx: 'Tacx',
  'elite-justo': 'Elite',
  'elite-suito': 'Elite',
  decathlon: 'Decathlon',
  thinkrider: 'ThinkRider',
}

/** A trainer's name as its maker writes it: `Wahoo KICKR CORE` for one that calls itself `KICKR CORE 5A3F`. */
export function trainerDisplayName(
  advertised: string | undefined,
  family: TrainerFamily = trainerFamilyOf({ name: advertised }),
): string {
  const own = (advertised ?? '').replace(/\s+[0-9a-f]{4}$/i, '').trim()
  if (own === '') return 'Smart trainer'
  const name = family === 'thinkrider' ? own.replace(/^think\b/i, 'ThinkRider') : own
  const maker = makers[family]
  return maker && !name.toLowerCase().includes(maker.slice(0, 4).toLowerCase()) ? `${maker} ${name}` : name
}
