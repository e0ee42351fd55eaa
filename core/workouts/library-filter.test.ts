/*
 * Checks how a filter becomes a library query and when it counts as active. Each case starts from
 * the default filter and changes a few fields.
 */
import { expect, it } from 'vitest'
import {
  clearedFilter,
  defaultLibraryFilter,
  isLibraryFilterActive,
  type LibraryFilter,
  libraryQuery,
} from './library-filter.ts'

it('asks the library for what the filter says, and for nothing else', () => {
  const query = (change: Partial<LibraryFilter>) =>
    libraryQuery({ ...defaultLibraryFilter, ...change }, 48, 24)
  const page = { sort: 'name', offset: 48, limit: 24 }
  expect(query({ search: '  ' })).toEqual(page)
  // The search is trimmed, a zone given as a word becomes the kind, and "custom" becomes a flag.
  expect(query({ search: ' 2x20 ', zone: 'sweetSpot', show: 'custom' })).toEqual({
    ...page,
    search: '2x20',
    kind: 'sweetSpot',
    custom: true,
  })
  // The band starts at 3601 s because exactly one hour belongs to the band below.
  expect(query({ zone: 5, duration: '60to90' })).toEqual({
    ...page,
    zone: 5,
    minSeconds: 3601,
    maxSeconds: 5400,
  })
  expect(query({ zone: 'test', duration: 'upTo30' })).toEqual({ ...page, test: true, maxSeconds: 1800 })
})

it('keeps the order when it is cleared, which alone makes no filter', () => {
  const longest = { ...defaultLibraryFilter, sort: 'longest' } as const
  expect(clearedFilter({ ...longest, search: 'tempo', zone: 2 })).toEqual(longest)
  expect([longest, { ...longest, search: ' ' }].map(isLibraryFilterActive)).toEqual([false, false])
  expect(isLibraryFilterActive({ ...longest, show: 'imported' })).toBe(true)
})
