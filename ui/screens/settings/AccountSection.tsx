import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Surface } from '../../kit/Surface.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { SyncLine } from './SyncLine.tsx'
import styles from './sections.module.css'

export function AccountSection() {
  const session = useObservableValue(usePlatform().auth.session)
  if (session.state !== 'signedIn') return null
  return (
    <Surface as="section" title="Account">
      <div className={styles.groups}>
        <p>
          <span className={styles.quiet}>Signed in as</span> {session.user.email}
        </p>
        <SyncLine />
      </div>
    </Surface>
  )
}
