import { LogoMark } from '../../../parts/theme/LogoMark.tsx'
import styles from './BrandDisc.module.css'

/** The picture of the steps that have none of their own. */
export function BrandDisc() {
  return (
    <div className={styles.disc} data-brand-disc="">
      <LogoMark className={styles.logo} />
    </div>
  )
}
