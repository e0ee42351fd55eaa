import { Activity } from 'react'
import { KeyedRideReview, useOpenedRide } from '../rides/index.ts'
import { TodayPage } from './TodayPage.tsx'
import { useHome } from './use-home.ts'

/** The page's start: what the rider's day is about, and the week around it. */
export function TodayScreen() {
  const home = useHome()
  const place = useOpenedRide()
  const { opened, close } = place
  return (
    <div ref={place.frame}>
      <Activity mode={opened || place.isArriving ? 'hidden' : 'visible'}>
        <TodayPage home={home} place={place} />
      </Activity>
      {opened && <KeyedRideReview {...opened} backLabel="‹ Today" onBack={close} onDeleted={close} />}
    </div>
  )
}
