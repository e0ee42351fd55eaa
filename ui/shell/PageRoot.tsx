import { type ReactNode, useState } from 'react'
import { observable } from '#core/base/observable-value.ts'
import type { Clock } from '#core/base/scheduler.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import { ClockProvider } from '../kit/hooks/use-clock.tsx'
import { PlatformProvider } from '../parts/services/use-platform.tsx'
import { SignInRequestContext } from '../parts/sign-in/sign-in-request.ts'
import { ThemeRoot, useTheme } from '../parts/theme/theme.tsx'
import type { Navigation } from '../parts/way/navigation.ts'
import { RideHost } from '../screens/ride/index.ts'
import { AccountGate } from './AccountGate.tsx'
import { ErrorBoundary } from './ErrorBoundary.tsx'
import { PageFrame } from './PageFrame.tsx'
import styles from './PageRoot.module.css'
import { PageWay } from './PageWay.tsx'

interface PageRootProps {
  readonly services: ServicesRecord
  readonly navigation: Navigation
  readonly clock: Clock
}

export function PageRoot({ services, navigation, clock }: PageRootProps) {
  const [signInRequest] = useState(() => observable(false))
  return (
    <ThemeRoot initial="dark" pinned>
      <Themed>
        <ErrorBoundary onRetry={() => location.reload()}>
          <ClockProvider clock={clock}>
            <PlatformProvider services={services}>
              <SignInRequestContext value={signInRequest}>
                <AccountGate>
                  <PageWay navigation={navigation}>
                    <RideHost>
                      <PageFrame navigation={navigation} />
                    </RideHost>
                  </PageWay>
                </AccountGate>
              </SignInRequestContext>
            </PlatformProvider>
          </ClockProvider>
        </ErrorBoundary>
      </Themed>
    </ThemeRoot>
  )
}

function Themed({ children }: { readonly children: ReactNode }) {
  return (
    <div className={styles.root} data-theme={useTheme()}>
      {children}
    </div>
  )
}
