import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { PowerZoneNumber } from '#core/training/zones.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'

interface PageLight {
  /** The zone of the newest claim, nothing for the default light. */
  readonly zone: ReadableValue<PowerZoneNumber | undefined>
  claim(zone: PowerZoneNumber): () => void
}

const PageLightContext = createContext(createPageLight())

export function PageLightProvider({ children }: { readonly children: ReactNode }) {
  return <PageLightContext value={useMemo(createPageLight, [])}>{children}</PageLightContext>
}

/** Lights the page in the zone's colour while the calling screen shows. */
export function useZoneLight(zone: PowerZoneNumber | undefined): void {
  const light = useContext(PageLightContext)
  useEffect(() => (zone === undefined ? undefined : light.claim(zone)), [light, zone])
}

export function usePageLight(): PowerZoneNumber | undefined {
  return useObservableValue(useContext(PageLightContext).zone)
}

function createPageLight(): PageLight {
  const zone = observable<PowerZoneNumber | undefined>(undefined)
  let claims: readonly { readonly zone: PowerZoneNumber }[] = []
  const publish = (next: typeof claims) => {
    claims = next
    zone.set(claims.at(-1)?.zone)
  }
  return {
    zone,
    claim(claimed) {
      const claim = { zone: claimed }
      publish([...claims, claim])
      return () => publish(claims.filter((other) => other !== claim))
    },
  }
}
