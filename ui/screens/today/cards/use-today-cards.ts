import { useState } from 'react'
import { orLog } from '#core/base/or-log.ts'
import { appSettings, type TodayCardsPick } from '#core/contract/settings/app-settings.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { supportsRiding, usePlatform } from '../../../parts/services/use-platform.tsx'
import { todayCards } from './catalog.ts'
import { closeTodayCard, keepClosedCard, pickTodayCards } from './pick-card.ts'
import type { TodayCardItem } from './today-card.ts'

interface PickedCard {
  readonly card: TodayCardItem | undefined
  readonly pickedAt: number | undefined
  close(card: TodayCardItem): void
}

/** The card of these hours. It stays over a restart, and what was closed never comes back. */
export function useTodayCards(random: () => number): PickedCard {
  const services = usePlatform()
  const stored = services.storage.cell(appSettings.todayCards)
  const clock = useClock()
  // known from the second visit on
  const [pick, setPick] = useState(stored.get)
  const eligible = todayCards.filter(
    ({ needs }) => !needs || (needs === 'ride' ? supportsRiding(services) : services.window?.graphView),
  )

  useMountEffect(() => {
    const ids = eligible.map(({ id }) => id)
    const pickFrom = (before: TodayCardsPick | undefined) => {
      const next = pickTodayCards(before, ids, clock.now(), random)
      setPick(next)
      return next
    }
    stored.refresh().then(
      () => {
        const before = stored.get()
        const next = pickFrom(before)
        if (next.since !== before?.since) stored.remember(next)
      },
      (error) => {
        console.error("[ormelo:ui] could not read Today's cards", error)
        pickFrom(undefined)
      },
    )
  })

  return {
    card: eligible.find(({ id }) => pick?.shown.includes(id)),
    pickedAt: pick?.since,
    close({ id }) {
      if (!pick) return
      setPick(closeTodayCard(pick, id))
      void orLog(keepClosedCard(stored, pick, id), '[ormelo:ui] could not keep Today’s cards')
    },
  }
}
