import { hurriesAfterMs, hurry } from './hurry.ts'

// Loaded into the main process and the device service before their own programs.

setTimeout(() => hurry(JSON.parse(process.env.BENCH_HURRY ?? '')), hurriesAfterMs).unref()
