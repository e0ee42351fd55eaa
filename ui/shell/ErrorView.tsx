import { Button } from '../kit/Button.tsx'
import { ScreenTitle } from '../kit/ScreenTitle.tsx'
import styles from './ErrorView.module.css'

export function ErrorView(props: { readonly message?: string; readonly onRetry: () => void }) {
  return (
    <main className={styles.view} aria-labelledby="error-title">
      <ScreenTitle id="error-title">Something went wrong on this screen</ScreenTitle>
      <p className={styles.words} role="alert">
        {props.message && `${props.message} `}Your rides are safe.
      </p>
      <Button variant="primary" size="large" autoFocus onClick={props.onRetry}>
        Try again
      </Button>
    </main>
  )
}
