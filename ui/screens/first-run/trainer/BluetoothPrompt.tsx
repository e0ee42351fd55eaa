import { MousePointer2 } from 'lucide-react'
import { LogoMark } from '../../../parts/theme/LogoMark.tsx'
import styles from './BluetoothPrompt.module.css'

/** The question that macOS is about to ask, and the answer that lets Ormelo find the trainer. */
export function BluetoothPrompt() {
  return (
    <div className={styles.prompt} aria-hidden="true">
      <div className={styles.tile}>
        <LogoMark />
      </div>
      <p className={styles.title}>“Ormelo” Would Like to Use Bluetooth</p>
      <i className={styles.line} />
      <i className={styles.line} />
      <div className={styles.buttons}>
        <span>Don’t Allow</span>
        <span className={styles.allow}>
          Allow
          <MousePointer2 className={styles.pointer} />
        </span>
      </div>
    </div>
  )
}
