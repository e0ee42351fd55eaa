/** For what happens in the background: nobody waits for it, but a problem report should tell it. */
export type DeviceLog = (message: string, data?: Readonly<Record<string, unknown>>) => void
