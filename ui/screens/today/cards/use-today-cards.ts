import { useState } from 'react'
import { uiSettingKeys } from '#platform/ui-setting-keys.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { supportsRiding, usePlatform } from '../../../parts/services/use-platform.tsx'
import { todayCards } from './catalog.ts'
import { closeTodayCard, pickTodayCards, readTodayCardsPick, type TodayCardsPick } from './pick-card.ts'
import type { TodayCardItem } from './today-card.ts'

export interface PickedCard {
  readonly card: TodayCardItem | undefined
  readonly pickedAt: number | undefined
  close(card: TodayCardItem): void
}

/** The card of these hours. It stays over a restart, and what was closed never comes back. */
export function useTodayCards(random: () => number): PickedCard {
  const services = usePlatform()
  const { storage } = services
  const clock = useClock()
  const [pick, setPick] = useState<TodayCardsPick>()
  const eligible = todayCards.filter(
    ({ needs }) => !needs || (needs === 'ride' ? supportsRiding(services) : services.window?.graphView),
  )

  function keep(next: TodayCardsPick): void {
    storage
      .setSetting(uiSettingKeys.todayCards, next)
      .catch((error) => console.error("[ormelo:ui] could not keep Today's cards", error))
  }

  useMountEffect(() => {
    let shown = true
    const choose = (stored: TodayCardsPick | undefined) =>
      pickTodayCards(
        stored,
        eligible.map(({ id }) => id),
        clock.now(),
        random,
      )
    storage.getSetting(uiSettingKeys.todayCards).then(
      (value) => {
        if (!shown) return
        const stored = readTodayCardsPick(value)
        const next = choose(stored)
        setPick(next)
        if (next.since !== stored?.since) keep(next)
      },
      (error) => {
        console.error("[ormelo:ui] could not read Today's cards", error)
        if (shown) setPick(choose(undefined))
      },
    )
    return () => {
      shown = false
    }
  })

  return {
    card: eligible.find(({ id }) => pick?.shown.includes(id)),
    pickedAt: pick?.since,
    close({ id }) {
      if (!pick) return
      const next = closeTodayCard(pick, id)
      setPick(next)
      keep(next)
    },
  }
}
