/** What the other training applications on this computer know about the rider. */
export interface FoundLocalApps {
  readonly trainerroad: boolean
  readonly zwift: boolean
}

export interface LocalAppRide {
  readonly source: 'trainerroad' | 'zwift'
  readonly startedAt: string
  readonly durationSeconds: number
  readonly hasPower: boolean
  readonly best20Watts?: number
  readonly best8Watts?: number
  readonly bestMinuteWatts?: number
  readonly rampTest?: true
}

export interface TrainerRoadMember {
  readonly ftp?: number
  readonly ftpSetAt?: string
  readonly hasCompletedRampTest: boolean
}

export type TrainerRoadRead =
  | { readonly state: 'absent' | 'not_recognised' }
  | {
      readonly state: 'read'
      readonly member: TrainerRoadMember
      readonly rides: readonly LocalAppRide[]
    }

export type ZwiftListing =
  { readonly state: 'absent' | 'refused' } | { readonly state: 'listed'; readonly files: readonly string[] }
