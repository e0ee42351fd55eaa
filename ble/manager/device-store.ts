import * as z from 'zod/mini'
import type { SqlAccess, SqlRow } from '#account/database/sql-access.ts'
import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import { checkRecord } from '#core/contract/records/check-record.ts'
import type { Infer, Kind } from '#core/contract/records/fields.ts'
import {
  controllerButtons,
  type DeviceCapabilities,
  type DeviceRecord,
  deviceRoles,
  driverKinds,
  type PeripheralId,
  type TrainerCapabilities,
} from '#core/devices/records.ts'
import { errorMessage } from '../error-message.ts'
import type { DeviceLog } from './device-log.ts'

/** The rider's paired devices. Only this process reads and writes them. */
export interface DeviceStore {
  list(): Promise<readonly DeviceRecord[]>
  /** A device that is stored already keeps its id and the time at which it was first paired. */
  save(record: DeviceRecord): Promise<void>
  remove(id: PeripheralId): Promise<void>
}

const changing = [
  'name',
  'model',
  'manufacturer',
  'firmware',
  'capabilities',
  'roles',
  'last_seen_at',
  'calibrated_at',
  'coast_down_ms',
  'previous_coast_down_ms',
  'updated_at',
]
const columns = ['id', 'peripheral_id', 'created_at', ...changing]
const saveSql = `INSERT INTO device (${columns.join(', ')})
  VALUES (${columns.map(() => '?').join(', ')})
  ON CONFLICT (peripheral_id) DO UPDATE SET
  ${changing.map((column) => `${column} = excluded.${column}`).join(', ')}`

export function createDeviceStore(db: SqlAccess, log: DeviceLog): DeviceStore {
  return {
    async list() {
      const rows = await db.query('SELECT * FROM device ORDER BY created_at, rowid')
      return rows.flatMap((row) => {
        try {
          return [deviceFromRow(row)]
        } catch (error) {
          log('skipping an unreadable device row', { id: row.id, error: errorMessage(error) })
          return []
        }
      })
    },
    async save(record) {
      await db.execute(saveSql, [
        record.id,
        record.peripheralId,
        record.createdAt,
        record.name,
        record.model ?? null,
        record.manufacturer ?? null,
        record.firmware ?? null,
        JSON.stringify(record.capabilities),
        JSON.stringify(record.roles),
        record.lastSeenAt ?? null,
        record.calibratedAt ?? null,
        record.coastDownMs ?? null,
        record.previousCoastDownMs ?? null,
        record.updatedAt,
      ])
    },
    async remove(id) {
      await db.execute('DELETE FROM device WHERE peripheral_id = ?', [id])
    },
  }
}

function deviceFromRow(row: SqlRow): DeviceRecord {
  const text = (column: string) => (row[column] === null ? undefined : String(row[column]))
  const number = (column: string) => {
    const value = row[column]
    return typeof value === 'number' ? value : undefined
  }
  return present({
    id: String(row.id),
    peripheralId: String(row.peripheral_id),
    name: text('name') ?? 'Unnamed device',
    model: text('model'),
    manufacturer: text('manufacturer'),
    firmware: text('firmware'),
    capabilities: parseCapabilities(String(row.capabilities)),
    roles: check(rolesSchema, String(row.roles)),
    lastSeenAt: text('last_seen_at'),
    calibratedAt: text('calibrated_at'),
    coastDownMs: number('coast_down_ms'),
    previousCoastDownMs: number('previous_coast_down_ms'),
    createdAt: String(row.created_at),
    updatedAt: String(row.updated_at),
  })
}

const driversText = 'capabilities.drivers is not a list of known driver kinds'
const trainerText = 'capabilities.trainer is not an object'
const zeroOffsetText = 'capabilities.canZeroOffset is not a boolean'
const controllerText = 'capabilities.controller is not an object'
const sideText = 'capabilities.controller.side is not a known side'
const buttonsText = 'capabilities.controller.buttons is not a list of known buttons'
const rolesText = 'roles is not a list of known roles'

const capabilitiesSchema = z.object(
  {
    drivers: z.array(z.enum(driverKinds, driversText), driversText),
    trainer: z.optional(z.custom<TrainerCapabilities>((value) => recordOf(value) !== undefined, trainerText)),
    canZeroOffset: z.optional(z.boolean(zeroOffsetText)),
    controller: z.optional(
      z.object(
        {
          side: z.enum(['left', 'right', 'unknown'], sideText),
          buttons: z.array(z.enum(controllerButtons, buttonsText), buttonsText),
        },
        controllerText,
      ),
    ),
  },
  'capabilities is not an object',
)
const rolesSchema = z.array(z.enum(deviceRoles, rolesText), rolesText)

function parseCapabilities(text: string): DeviceCapabilities {
  return check(capabilitiesSchema, text)
}

function check<K extends Kind>(kind: K, text: string): Infer<K> {
  const checked = checkRecord(kind, JSON.parse(text))
  if (!checked.ok) throw new Error(checked.issues[0]?.message)
  return checked.value
}
