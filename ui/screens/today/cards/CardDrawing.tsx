import { Check } from 'lucide-react'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import styles from './TodayCards.module.css'
import type { CardPicture } from './today-card.ts'

const menuEntries = [
  { name: 'Heart Rate Overlay', on: true },
  { name: 'Cadence Overlay', on: false },
  { name: 'Zoomed Graph', on: true },
  { name: 'Enter Full Screen', on: false },
  { name: 'Minimal Mode', on: false },
]

/** What a card shows beside its words. It says nothing that they don't. */
export function CardDrawing({ picture }: { readonly picture: CardPicture }) {
  return (
    <div aria-hidden="true" className={styles.picture}>
      {picture.kind === 'profile' && <WorkoutProfile steps={picture.steps} size="large" />}
      {picture.kind === 'viewMenu' && (
        <ul className={styles.menu}>
          {menuEntries.map(({ name, on }) => (
            <li key={name}>
              <span>{on && <Check size={14} />}</span>
              {name}
            </li>
          ))}
        </ul>
      )}
      {picture.kind === 'cadenceAlert' && (
        <p className={styles.cadence}>
          <b>72</b> rpm <span>Low cadence</span>
        </p>
      )}
    </div>
  )
}
