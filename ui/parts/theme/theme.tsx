import { createContext, type ReactNode, useCallback, useContext, useMemo, useRef, useState } from 'react'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import { useMediaQuery } from '../../kit/hooks/use-media-query.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useOptionalPlatform } from '../services/use-platform.tsx'

export type Theme = 'light' | 'dark'
type ThemeChoice = Theme | 'system'

interface ThemeState {
  readonly theme: Theme
  readonly choice: ThemeChoice
  choose(choice: ThemeChoice): Promise<void>
}

interface ThemeStore {
  read(): Promise<ThemeChoice>
  save(choice: ThemeChoice): Promise<void>
}

const ThemeContext = createContext<ThemeState | undefined>(undefined)

interface ThemeRootProps {
  readonly initial?: ThemeChoice
  readonly store?: ThemeStore | undefined
  /** Fixes the theme to `initial`: nothing can be chosen. */
  readonly pinned?: boolean
  readonly children: ReactNode
}

export function ThemeRoot({ initial, store, pinned = false, children }: ThemeRootProps) {
  const outer = useContext(ThemeContext)
  const storage = useOptionalPlatform()?.storage
  const settingsStore = useMemo(() => storage && themeStoreOf(storage), [storage])
  if (outer) return children
  if (pinned) return <PinnedTheme choice={initial ?? 'dark'}>{children}</PinnedTheme>
  return (
    <ThemeProvider initial={initial} store={store ?? settingsStore}>
      {children}
    </ThemeProvider>
  )
}

/** The theme around, light where there is none. */
export function useTheme(): Theme {
  return useContext(ThemeContext)?.theme ?? 'light'
}

function ThemeProvider(props: {
  readonly initial?: ThemeChoice | undefined
  readonly store?: ThemeStore | undefined
  readonly children: ReactNode
}) {
  const { initial, store } = props
  const [choice, setChoice] = useState<ThemeChoice>(initial ?? 'dark')
  const settled = useRef(initial !== undefined)
  useMountEffect(() => {
    if (settled.current) return
    store?.read().then(
      (stored) => {
        if (!settled.current) setChoice(stored)
      },
      (error) => console.error('[ormelo:ui] readTheme failed', { operation: 'readTheme' }, error),
    )
  })
  const choose = useCallback(
    async (next: ThemeChoice) => {
      settled.current = true
      setChoice(next)
      try {
        await store?.save(next)
      } catch (error) {
        setChoice(choice)
        throw error
      }
    },
    [choice, store],
  )
  const theme = useResolved(choice)
  const state = useMemo(() => ({ theme, choice, choose }), [theme, choice, choose])
  return <ThemeContext value={state}>{props.children}</ThemeContext>
}

function PinnedTheme({ choice, children }: { readonly choice: ThemeChoice; readonly children: ReactNode }) {
  const theme = useResolved(choice)
  const state = useMemo(() => ({ theme, choice, choose: async () => {} }), [theme, choice])
  return <ThemeContext value={state}>{children}</ThemeContext>
}

function useResolved(choice: ThemeChoice): Theme {
  const systemDark = useMediaQuery('(prefers-color-scheme: dark)')
  if (choice !== 'system') return choice
  return systemDark ? 'dark' : 'light'
}

function themeStoreOf(storage: SettingsAccess): ThemeStore {
  return {
    read: () => storage.getSetting(appSettings.theme),
    save: (choice) => storage.setSetting(appSettings.theme, choice),
  }
}
