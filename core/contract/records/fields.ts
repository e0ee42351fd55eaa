import * as z from 'zod/mini'
import { firstDay, lastDay } from '../../base/days.ts'

// Built on `zod/mini` and through side-effect-free helpers, so that a bundler drops every record a page does not use.

/** What a value is checked against: a record, or one of the kinds of its fields. */
export type Kind = z.core.$ZodType
/** The type of a kind's checked values, read-only all the way down. What is optional is absent, never undefined. */
export type Infer<K extends Kind> = Frozen<z.output<K>>
type Frozen<T> = [JsonValue] extends [T]
  ? T
  : { readonly [Key in keyof T]: Frozen<Exclude<T[Key], undefined>> }

/** The value as its kind has it, or nothing when it is not of that kind. */
export function readAs<K extends Kind>(kind: K, value: unknown): Infer<K> | undefined {
  // what has come through JSON holds no undefined
  return z.safeParse(kind, value).data as Infer<K> | undefined
}

export type JsonValue =
  string | number | boolean | null | readonly JsonValue[] | { readonly [key: string]: JsonValue }

export { nullable, nullish, object as record, optional } from 'zod/mini'

export const entityId = text(100, 1)
export const flag = z.boolean()
/** Values that arrive as JSON or leave as JSON need no check of their own. */
export const json = z.custom<JsonValue>()

export const instant = matching(
  /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/,
  'Expected a UTC instant like 2026-10-07T10:00:00.000Z',
  { holds: (value) => isRealDate(value, value), error: 'Not a real date' },
)
export const day = matching(/^\d{4}-\d{2}-\d{2}$/, 'Expected a date like 2026-10-07', {
  holds: (value) => value >= firstDay && value <= lastDay && isRealDate(value, `${value}T00:00:00.000Z`),
  error: 'Not a real date',
})
export const clockTime = matching(/^(?:[01]\d|2[0-3]):[0-5]\d$/, 'Expected a time like 05:45')
/** One of the seven power zones. */
export const zone = z.literal([1, 2, 3, 4, 5, 6, 7])
/** Monday 0 to Sunday 6. */
export const weekday = whole(0, 6)
export const email = emailText()

/* @__NO_SIDE_EFFECTS__ */
export function text(max = Number.POSITIVE_INFINITY, min = 0, words: LengthWords = {}) {
  return z.string().check(lengthWithin(min, max, words))
}

/** The white space around it is not part of the value and does not count. */
/* @__NO_SIDE_EFFECTS__ */
export function trimmedText(max: number, min = 0) {
  return z.string().check(z.trim(), lengthWithin(min, max))
}

/* @__NO_SIDE_EFFECTS__ */
export function matching(
  pattern: RegExp,
  error: string,
  also?: { readonly holds: (value: string) => boolean; readonly error: string },
) {
  const kind = z.string().check(z.regex(pattern, { error, abort: true }))
  return also ? kind.check(z.refine(also.holds, also.error)) : kind
}

/* @__NO_SIDE_EFFECTS__ */
export function number(min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY) {
  return z.number().check(z.gte(min), z.lte(max))
}

/* @__NO_SIDE_EFFECTS__ */
export function numberAbove(limit: number, max = Number.POSITIVE_INFINITY) {
  return z.number().check(z.gt(limit), z.lte(max))
}

/* @__NO_SIDE_EFFECTS__ */
export function whole(min = Number.MIN_SAFE_INTEGER, max = Number.MAX_SAFE_INTEGER) {
  return z.int().check(z.gte(min), z.lte(max))
}

/** A whole number written as text in a query string. */
/* @__NO_SIDE_EFFECTS__ */
export function queryWhole(min: number, max = Number.MAX_SAFE_INTEGER) {
  return z.coerce.number().check(z.int(), z.gte(min), z.lte(max))
}

/* @__NO_SIDE_EFFECTS__ */
export function oneOf<const Values extends readonly [string, ...string[]]>(values: Values) {
  return z.enum(values)
}

/* @__NO_SIDE_EFFECTS__ */
export function list<K extends Kind>(kind: K, max = Number.POSITIVE_INFINITY, min = 0) {
  return z.array(kind).check(z.minLength(min), z.maxLength(max))
}

/* @__NO_SIDE_EFFECTS__ */
export function pair<First extends Kind, Second extends Kind>(first: First, second: Second) {
  return z.tuple([first, second])
}

/* @__NO_SIDE_EFFECTS__ */
export function map<Value extends Kind>(value: Value, keyLength = Number.POSITIVE_INFINITY) {
  return z.record(text(keyLength), value)
}

/** Any subset of the keys, and no other key. */
/* @__NO_SIDE_EFFECTS__ */
export function partialMap<const Keys extends readonly [string, ...string[]], Value extends Kind>(
  keys: Keys,
  value: Value,
) {
  return z.partialRecord(z.enum(keys), value)
}

/** Maps what older versions stored to its present form before it is checked. */
/* @__NO_SIDE_EFFECTS__ */
export function readWithLegacy<K extends Kind>(toPresent: (stored: unknown) => unknown, kind: K) {
  return z.pipe(z.transform(toPresent), kind)
}

/** A record that must also hold together as a whole. */
/* @__NO_SIDE_EFFECTS__ */
export function where<K extends z.ZodMiniType>(
  kind: K,
  holds: (value: z.output<K>) => boolean,
  error: string,
  path: string[] = [],
) {
  return kind.check(z.refine(holds, { error, path }))
}

interface LengthWords {
  readonly short?: string
  readonly long?: string
}

/** The validator's own length checks count an emoji as one; the transport's limits count it as two. */
/* @__NO_SIDE_EFFECTS__ */
function lengthWithin(min: number, max: number, words: LengthWords = {}) {
  return z.check<string>(({ value, issues }) => {
    const common = { origin: 'string', inclusive: true, input: value } as const
    if (value.length < min) {
      issues.push({
        ...common,
        code: 'too_small',
        minimum: min,
        ...(words.short ? { message: words.short } : {}),
      })
    } else if (value.length > max) {
      issues.push({
        ...common,
        code: 'too_big',
        maximum: max,
        ...(words.long ? { message: words.long } : {}),
      })
    }
  })
}

/* @__NO_SIDE_EFFECTS__ */
function emailText() {
  return z.string().check(z.trim(), z.toLowerCase(), z.maxLength(254), z.email())
}

function isRealDate(value: string, moment: string): boolean {
  const ms = Date.parse(moment)
  // V8 reads a 30 February and an hour 24 as the day after: only what reads back the same is real
  return !Number.isNaN(ms) && new Date(ms).toISOString().startsWith(value)
}
