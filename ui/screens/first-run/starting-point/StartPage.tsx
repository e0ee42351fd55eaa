import type { ReactNode } from 'react'
import { useSetupCarry } from '../flow/use-setup-carry.ts'
import { StagePage } from '../stage/StagePage.tsx'
import { ZoneWattsList } from './ZoneWattsList.tsx'

/** A page about the rider's starting FTP, with what it makes of their zones beside it. */
export function StartPage({
  ftp,
  children,
}: {
  readonly ftp?: number | undefined
  readonly children: ReactNode
}) {
  return (
    <StagePage carry={useSetupCarry()} picture={<ZoneWattsList ftp={ftp} />}>
      {children}
    </StagePage>
  )
}
