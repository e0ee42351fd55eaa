import { type Day, dayMs, instantOf, localDateOf } from '#core/base/days.ts'
import type { SiteImports } from '#core/contract/records/athlete-records.ts'
import type { Anchor } from '#core/contract/records/goal-records.ts'
import { rideSources } from '#core/contract/records/ride-records.ts'
import type { BaselineEvidence } from '#core/contract/records/ride-views.ts'
import { athleteSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import type { BaselineInput } from '#core/training/baselines/baseline-report.ts'
import { withTestsJudged } from '#core/training/ftp/left-tests.ts'
import type { AthleteStore } from './athlete-store.ts'
import { isSameMoment } from './changes/change-record.ts'
import { pastDecisions } from './past-decisions.ts'
import type { RuleLog } from './rule-log.ts'

export interface BaselineSources {
  readonly anchors: { list(): Promise<readonly Anchor[]> }
  readonly evidence: (today: Day) => Promise<BaselineEvidence>
  readonly athlete: Pick<AthleteStore, 'latest'>
  readonly storage: SettingsAccess
  readonly rules: Pick<RuleLog, 'events'>
}

const decisionsCountForMs = 400 * dayMs

/** Everything that is known about the rider now. */
export async function readBaselineInput(
  { anchors, evidence, athlete, storage, rules }: BaselineSources,
  nowMs: number,
  testDay: Day | undefined,
): Promise<BaselineInput> {
  const today = localDateOf(nowMs)
  const [found, known, onboarding, siteImports, events, rider] = await Promise.all([
    evidence(today),
    anchors.list(),
    storage.getSetting(athleteSettings.onboarding),
    storage.getSetting(athleteSettings.siteImports),
    rules.events(instantOf(nowMs - decisionsCountForMs)),
    athlete.latest(),
  ])
  const { ftpWatts, ftpSetAt, weightKg } = rider
  const { ftpApplied, ...decisions } = pastDecisions(events)
  return {
    ...found,
    ...decisions,
    rides: withTestsJudged(found.rides, ftpWatts, decisions.keptRanges),
    today,
    anchors: known,
    ftpWatts,
    weightKg,
    ftpIsDefault: ftpSetAt === undefined,
    ownFtpAt: ftpSetAt,
    ftpIsMadeForRider:
      ftpSetAt !== undefined &&
      ftpApplied?.inputs.proposedWatts === ftpWatts &&
      isSameMoment(ftpSetAt, ftpApplied.at),
    choice: onboarding.baseline,
    knowsFtp: onboarding.door === 'number',
    siteProfiles: siteProfilesOf(siteImports),
    testPlannedToday: testDay === today,
  }
}

function siteProfilesOf(imports: SiteImports): BaselineInput['siteProfiles'] {
  return rideSources.flatMap((source) => {
    const profile = imports[source]?.profile
    return profile ? [{ ...profile, source }] : []
  })
}
