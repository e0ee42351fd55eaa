import type { SiteImporter } from '#platform/services-record.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { SiteSignInFrame, type SiteSignInFrameProps } from './SiteSignInFrame.tsx'

interface SiteSignInHostProps extends Pick<SiteSignInFrameProps, 'name' | 'host' | 'next'> {
  readonly importer: Pick<SiteImporter, 'status' | 'placeSite' | 'cancel'>
}

/** A frame that is drawn anew may be another one. */
let framesShown = 0

/** The frame with the importer behind it. Whoever leaves it leaves no window of the site open unseen. */
export function SiteSignInHost({ importer, ...frame }: SiteSignInHostProps) {
  const cancel = () => {
    importer
      .cancel()
      .catch((error: unknown) => console.error('[ormelo:ui] could not cancel the import', error))
  }
  useMountEffect(() => {
    framesShown += 1
    return () => {
      framesShown -= 1
      // a mere redraw has brought one back by now
      setTimeout(() => {
        if (framesShown === 0 && importer.status.get().state === 'signing-in') cancel()
      })
    }
  })
  return <SiteSignInFrame {...frame} onPlace={importer.placeSite} onCancel={cancel} />
}
