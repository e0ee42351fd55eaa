import type { EventEmitter } from 'node:events'
import type { MessageBus } from 'dbus-next'

/** The name of Linux's Bluetooth service on the system's message bus. */
const serviceName = 'org.bluez'
const longestAnswerMs = 2000

/**
 * Whether Linux's own Bluetooth service runs. Through it Bluetooth needs no special right, and the computer's other
 * devices keep their links.
 */
export async function hasBluetoothService(): Promise<boolean> {
  let bus: MessageBus | undefined
  try {
    const { Message, systemBus } = await import('dbus-next')
    const opened = systemBus()
    bus = opened
    const failures: EventEmitter = opened
    const failed = new Promise<undefined>((resolve) => {
      failures.on('error', () => resolve(undefined))
      setTimeout(() => resolve(undefined), longestAnswerMs).unref()
    })
    const question = new Message({
      destination: 'org.freedesktop.DBus',
      path: '/org/freedesktop/DBus',
      interface: 'org.freedesktop.DBus',
      member: 'NameHasOwner',
      signature: 's',
      body: [serviceName],
    })
    const answer = await Promise.race([opened.call(question), failed])
    return answer?.body[0] === true
  } catch {
    return false
  } finally {
    bus?.disconnect()
  }
}
