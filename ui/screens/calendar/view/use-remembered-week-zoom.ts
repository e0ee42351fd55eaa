import { useRef, useState } from 'react'
import type { SettingsAccess } from '#platform/services-record.ts'
import { uiSettingKeys } from '#platform/ui-setting-keys.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { type CalendarZoom, calendarZooms } from './week-view.ts'

export interface RememberedZoom {
  /** Nothing until it is read. */
  readonly zoom: CalendarZoom | undefined
  remember(zoom: CalendarZoom): void
}

/** The zoom in which the rider last looked at the calendar. */
export function useRememberedWeekZoom(): RememberedZoom {
  const { storage } = usePlatform()
  const [zoom, setZoom] = useState<CalendarZoom>()
  const chosen = useRef(false)
  useMountEffect(() => {
    let here = true
    const log = (error: unknown) => {
      console.error('[ormelo:ui] readWeekZoom failed', { operation: 'readWeekZoom' }, error)
      return 'week' as const
    }
    void readWeekZoom(storage)
      .catch(log)
      .then((read) => {
        if (here && !chosen.current) setZoom(read)
      })
    return () => {
      here = false
    }
  })
  return {
    zoom,
    remember(next) {
      chosen.current = true
      if (next === zoom) return
      setZoom(next)
      storage.setSetting(uiSettingKeys.weekZoom, next).catch((error: unknown) => {
        console.error('[ormelo:ui] saveWeekZoom failed', { operation: 'saveWeekZoom' }, error)
      })
    },
  }
}

async function readWeekZoom(storage: SettingsAccess): Promise<CalendarZoom> {
  const stored = await storage.getSetting(uiSettingKeys.weekZoom)
  return calendarZooms.find((zoom) => zoom === stored) ?? 'week'
}
