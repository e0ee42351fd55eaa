import type { PlanItem } from '#core/contract/records/plan-records.ts'
import { rideActivityLabel } from '#core/words/activities.ts'
import { planItemFactsWithLoad } from '#core/words/plans.ts'
import { classes } from '../../../kit/classes.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { Text } from '../../../kit/Text.tsx'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { HeartBadge } from '../../../parts/today/HeartBadge.tsx'
import styles from './PlanDayItem.module.css'

export function PlanDayItem({ item }: { readonly item: PlanItem }) {
  const { label, zone } = rideActivityLabel(item)
  const facts = planItemFactsWithLoad(item)
  return (
    <div
      className={classes(styles.item, !zone && item.activity !== 'cycling' && styles.other)}
      style={{ borderColor: zoneColorVar(zone) }}
    >
      <p>
        <em>{item.name}</em>
        {item.isOutside && ' · outside'}
        {item.workout?.heart && <HeartBadge passive size="small" />}
      </p>
      {facts && (
        <Text size="caption" tone="soft" tabular>
          <Facts>{facts}</Facts>
        </Text>
      )}
      <Text size="caption" tone="soft" tabular>
        {label}
      </Text>
    </div>
  )
}
