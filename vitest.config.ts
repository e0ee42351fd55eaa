import { defineConfig } from 'vitest/config'

// one fixed zone with daylight saving, so that day arithmetic meets its hard cases on every machine
const env = { TZ: 'Europe/Berlin' }

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{core,ble,account,desktop,platform,ui,seeds,scripts}/**/*.test.{ts,tsx}'],
          testTimeout: 20_000,
          env,
          sequence: { groupOrder: 0 },
        },
      },
      {
        test: {
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          env,
          // after the quick tests, and few at a time: each file starts browsers of its own
          sequence: { groupOrder: 1 },
          maxWorkers: 3,
        },
      },
    ],
  },
})
