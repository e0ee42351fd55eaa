import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['{core,ble,account,desktop,platform,ui,seeds,scripts}/**/*.test.{ts,tsx}'],
    testTimeout: 20_000,
    // one fixed zone with daylight saving, so that day arithmetic meets its hard cases on every machine
    env: { TZ: 'Europe/Berlin' },
  },
})
