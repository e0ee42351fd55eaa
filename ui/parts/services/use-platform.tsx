import { createContext, type ReactNode, useContext } from 'react'
import type { ServicesRecord } from '#platform/services-record.ts'
import { UsageRecordingProvider } from '../../kit/usage/recording.ts'

const PlatformContext = createContext<ServicesRecord | undefined>(undefined)

export function PlatformProvider(props: { readonly services: ServicesRecord; readonly children: ReactNode }) {
  return (
    <PlatformContext value={props.services}>
      <UsageRecordingProvider value={props.services.activity}>{props.children}</UsageRecordingProvider>
    </PlatformContext>
  )
}

export function usePlatform(): ServicesRecord {
  const services = useContext(PlatformContext)
  if (!services) throw new Error('usePlatform must be used inside <PlatformProvider>')
  return services
}

/** For the few controls that also stand where there are no services. */
export function useOptionalPlatform(): ServicesRecord | undefined {
  return useContext(PlatformContext)
}

export type RidingPlatform = ServicesRecord & Required<Pick<ServicesRecord, 'devices' | 'keepAwake'>>

export function useRidingPlatform(): RidingPlatform {
  const services = usePlatform()
  if (!supportsRiding(services)) throw new Error('Riding is not available here.')
  return services
}

export function supportsRiding(services: ServicesRecord): services is RidingPlatform {
  return services.devices !== undefined && services.keepAwake !== undefined
}
