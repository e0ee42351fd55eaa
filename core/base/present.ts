/** What may be absent from a record may also be given as undefined. */
type Given<T> = { [K in keyof T]: T[K] | (object extends Pick<T, K> ? undefined : never) }

/** A record whose fields that may hold nothing are fields that may be absent. */
export type Present<T> = T extends unknown
  ? { [K in keyof T as undefined extends T[K] ? never : K]: T[K] } & {
      [K in keyof T as undefined extends T[K] ? K : never]?: Exclude<T[K], undefined>
    }
  : never

/** Changes to a record's fields: undefined takes one away. */
export type Changes<T> = { readonly [K in keyof T]?: T[K] | undefined }

/** The record without the fields that hold nothing: an absent field has no key. */
export function present<const T extends object>(record: T | Given<T>): Present<T> {
  const kept = Object.entries(record).filter(([, value]) => value !== undefined)
  return (kept.length === Object.keys(record).length ? record : Object.fromEntries(kept)) as Present<T>
}

/** Every field by its name, even one that holds nothing: whoever puts a record together can forget none. */
export type EachField<T> = { readonly [Field in keyof Required<T>]: T[Field] | undefined }
