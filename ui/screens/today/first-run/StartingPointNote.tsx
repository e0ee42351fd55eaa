import type { StartChange } from '#core/contract/settings/app-settings.ts'
import { undoLowerStart } from '#platform/rider/first-feel.ts'
import { Icon } from '../../../kit/Icon.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import styles from './FirstRunNotes.module.css'

/** The lower FTP that the rides are set from now. It goes with the FTP that the rider undoes. */
export function StartingPointNote({ change }: { readonly change: StartChange }) {
  const services = usePlatform()
  const { run, isPending, errorOf } = useOperations<'undoStart'>()
  const undo = () => {
    const spec = { key: 'undoStart', operation: 'undoFirstStart', failure: 'Couldn’t put it back' } as const
    void run(spec, () => undoLowerStart(services, change))
  }
  return (
    <p role="status" className={styles.note}>
      <Icon name="check" />
      <span>
        Ormelo now sets your rides from {change.to.setFrom} W instead of {change.from.setFrom} W.{' '}
        <LinkButton disabled={isPending('undoStart')} onClick={undo}>
          Undo
        </LinkButton>{' '}
        {errorOf('undoStart')}
      </span>
    </p>
  )
}
