import { useState } from 'react'
import { ButtonChoice } from '../../kit/form/ButtonChoice.tsx'
import { Row } from '../../kit/Layout.tsx'
import { ScreenTitle } from '../../kit/ScreenTitle.tsx'
import { type Theme, ThemeRoot } from '../../parts/theme/theme.tsx'
import { Buttons } from './Buttons.tsx'
import { Connections } from './Connections.tsx'
import { Dialogs } from './Dialogs.tsx'
import { Choices, Fields } from './Forms.tsx'
import { Colours, Types } from './Foundations.tsx'
import styles from './Gallery.module.css'
import { Messages } from './Messages.tsx'
import { Pickers } from './Pickers.tsx'
import { Workouts } from './Workouts.tsx'

/** Every control in every state, on one page of the development build. */
export function Gallery() {
  const [theme, setTheme] = useState<Theme>('dark')
  return (
    <ThemeRoot key={theme} initial={theme} pinned>
      <div data-theme={theme} className={styles.ground}>
        <main className={styles.page} aria-labelledby="kit-title">
          <Row wrap gap={3}>
            <ScreenTitle id="kit-title">Kit</ScreenTitle>
            <ButtonChoice
              aria-label="Theme"
              value={theme}
              onChange={setTheme}
              options={[
                { value: 'dark', label: 'Dark' },
                { value: 'light', label: 'Light' },
              ]}
            />
          </Row>
          <Workouts />
          <Colours />
          <Types />
          <Buttons />
          <Fields />
          <Choices />
          <Pickers />
          <Messages />
          <Dialogs />
          <Connections />
        </main>
      </div>
    </ThemeRoot>
  )
}
