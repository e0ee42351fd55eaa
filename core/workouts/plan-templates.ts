/*
 * Expands a short table of plan templates into one entry for each template and volume. The list is
 * built when the module loads and keeps the order of the templates, then of their volumes. Each
 * entry's name comes from the plan category table, so the two tables have to agree on their keys.
 */
import type { PlanPhase, PlanVolume } from '../contract/records/plan-records.ts'
import { planCategoryByKey } from './plan-categories.ts'

type PlanTemplate = {
  readonly phase: PlanPhase
  readonly focus: string
  readonly categoryKey: string
  readonly volumes: readonly PlanVolume[]
  /**
   * Left out when it does not apply; the variant turns that into false.
   */
  readonly masters?: true
  readonly weeks: number
  /** Weeks of the loading cycle, its recovery week included. */
  readonly cycle: number
  readonly taper: boolean
}

/** One template at one volume: one plan of the library. */
export type PlanTemplateVariant = {
  readonly key: string
  readonly phase: PlanPhase
  readonly focus: string
  readonly volume: PlanVolume
  readonly masters: boolean
  readonly weeks: number
  readonly cycle: number
  readonly taper: boolean
  readonly categoryKey: string
  readonly name: string
}

const everyVolume = ['low', 'mid', 'high'] as const
const lowAndMid = ['low', 'mid'] as const
/**
 * Shared by several templates: two loading cycles of four weeks.
 */
const eightWeeks = { volumes: everyVolume, weeks: 8, cycle: 4 } as const
const oneWeek = { volumes: ['low'], weeks: 1, cycle: 4, taper: false } as const

/**
 * Apart from the one-week plans, the weeks are whole cycles, such as 12 weeks in four cycles of 3.
 * Where a template spreads shared values and sets its own volumes, its own must come after the
 * spread to win, as in the last entry.
 */
const planTemplates: readonly PlanTemplate[] = [
  {
    phase: 'base',
    focus: 'base',
    categoryKey: 'base/base',
    volumes: everyVolume,
    weeks: 12,
    cycle: 4,
    taper: false,
  },
  {
    phase: 'base',
    focus: 'base',
    categoryKey: 'base/masters',
    volumes: lowAndMid,
    masters: true,
    weeks: 12,
    cycle: 3,
    taper: false,
  },
  { phase: 'base', focus: 're-entry', categoryKey: 'base/coming-back', ...oneWeek },
  { phase: 'base', focus: 'warm-up', categoryKey: 'base/getting-started', ...oneWeek },
  { phase: 'build', focus: 'general', categoryKey: 'build/general', ...eightWeeks, taper: false },
  { phase: 'build', focus: 'sustained', categoryKey: 'build/sustained', ...eightWeeks, taper: false },
  { phase: 'build', focus: 'short', categoryKey: 'build/short', ...eightWeeks, taper: false },
  {
    phase: 'build',
    focus: 'general',
    categoryKey: 'build/masters',
    volumes: lowAndMid,
    masters: true,
    weeks: 9,
    cycle: 3,
    taper: false,
  },
  { phase: 'specialty', focus: 'climbing', categoryKey: 'specialty/climbing', ...eightWeeks, taper: true },
  { phase: 'specialty', focus: 'racing', categoryKey: 'specialty/racing', ...eightWeeks, taper: true },
  {
    phase: 'specialty',
    focus: 'durability',
    categoryKey: 'specialty/durability',
    ...eightWeeks,
    taper: true,
  },
  {
    phase: 'specialty',
    focus: 'sharp',
    categoryKey: 'specialty/sharp',
    ...eightWeeks,
    volumes: lowAndMid,
    taper: false,
  },
]

const volumeWords: Readonly<Record<PlanVolume, string>> = { low: 'Low', mid: 'Mid', high: 'High' }

/**
 * A template with three volumes gives three plans, one with two gives two; together they make 29.
 */
export const planTemplateVariants: readonly PlanTemplateVariant[] = planTemplates.flatMap((template) =>
  template.volumes.map((volume) => variantOf(template, volume)),
)

function variantOf(template: PlanTemplate, volume: PlanVolume): PlanTemplateVariant {
  const { phase, focus, masters = false, weeks, cycle, taper, categoryKey } = template
  // The masters ending keeps keys apart, since phase, focus and volume alone would give
  // "base:base:low" twice. The category key must exist in the table for the name to read properly.
  return {
    key: `${phase}:${focus}:${volume}${masters ? ':masters' : ''}`,
    phase,
    focus,
    volume,
    masters,
    weeks,
    cycle,
    taper,
    categoryKey,
    name: `${planCategoryByKey(categoryKey)?.name}, ${volumeWords[volume]}`,
  }
}
