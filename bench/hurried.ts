import { hurry } from './hurry.ts'

// Loaded into the main process and the device service before their own programs.

hurry(JSON.parse(process.env.BENCH_HURRY ?? ''))
