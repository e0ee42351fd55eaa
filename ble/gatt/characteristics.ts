/*
 * Finds services and characteristics by UUID in the lists that a device offers. Both sides of each
 * comparison pass through normalizeUuid, so a short form matches its long one. The first match
 * wins, and what is absent gives undefined, not an error.
 */
import { normalizeUuid } from '#core/devices/uuids.ts'
import type {
  CharacteristicDescription,
  CharacteristicRef,
  ServiceDescription,
} from '../transport/transport.ts'

export function charRef(service: string, characteristic: string): CharacteristicRef {
  return { service: normalizeUuid(service), characteristic: normalizeUuid(characteristic) }
}

export function findService(
  services: readonly ServiceDescription[],
  service: string,
): ServiceDescription | undefined {
  const wanted = normalizeUuid(service)
  return services.find(({ uuid }) => normalizeUuid(uuid) === wanted)
}

export function findCharacteristic(
  services: readonly ServiceDescription[],
  service: string,
  characteristic: string,
): CharacteristicDescription | undefined {
  const wanted = normalizeUuid(characteristic)
  // Only the first service with that UUID is searched, even if the list holds another one with the
  // same UUID.
  return findService(services, service)?.characteristics.find(({ uuid }) => normalizeUuid(uuid) === wanted)
}

export function hasCharacteristic(
  services: readonly ServiceDescription[],
  service: string,
  characteristic: string,
): boolean {
  return findCharacteristic(services, service, characteristic) !== undefined
}
