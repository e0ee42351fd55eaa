import type { SyncStatus } from '#core/contract/records/session-state.ts'
import { formatCount } from '#core/words/numbers.ts'
import { Text } from '../kit/Text.tsx'
import styles from '../parts/sign-in/SignIn.module.css'
import { LogoMark } from '../parts/theme/LogoMark.tsx'

/** Stands while a newly signed-in account is brought to this computer. */
export function AccountArriving({ status }: { readonly status: SyncStatus }) {
  return (
    <main className={styles.arriving} aria-label="Getting your account ready">
      <LogoMark className={styles.logo} />
      <h1 className={styles.title}>Getting your account ready.</h1>
      <Text role="status" tone="soft" tabular>
        {arrivingWords(status)}
      </Text>
    </main>
  )
}

function arrivingWords(status: SyncStatus): string {
  if (status.state !== 'syncing' || status.phase !== 'catalog')
    return 'Bringing your account to this machine.'
  const { done, total = 0 } = status
  return done !== undefined && total > 0
    ? `Downloading workouts: ${formatCount(done)} of ${formatCount(total)}.`
    : 'Downloading workouts.'
}
