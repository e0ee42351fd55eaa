import { expect, it } from 'vitest'
import { type KeyPress, keyChord, matchesKeyChord } from './key-shortcuts.ts'

const press = (key: string, held: Partial<KeyPress> = {}): KeyPress => ({
  key,
  metaKey: false,
  ctrlKey: false,
  altKey: false,
  shiftKey: false,
  ...held,
})

it('knows a shortcut by its key and modifiers', () => {
  const cases: [string, KeyPress, strict: boolean, loose: boolean][] = [
    ['Z', press('z'), true, true],
    ['Z', press('Z', { shiftKey: true }), false, true],
    ['Shift+Z', press('Z', { shiftKey: true }), true, true],
    ['Shift+Z', press('z'), false, false],
    ['Meta+Z', press('z', { metaKey: true }), true, true],
    ['Z', press('z', { ctrlKey: true }), false, false],
    ['Space', press(' '), true, true],
  ]
  for (const [shortcut, pressed, strict, loose] of cases) {
    expect([shortcut, matchesKeyChord(shortcut, pressed, true)]).toEqual([shortcut, strict])
    expect([shortcut, matchesKeyChord(shortcut, pressed, false)]).toEqual([shortcut, loose])
  }
  const chords = [
    press('z', { metaKey: true, shiftKey: true }),
    press('ArrowLeft'),
    press(' ', { altKey: true }),
  ]
  expect(chords.map(keyChord)).toEqual(['Meta+Z', 'ArrowLeft', 'Alt+Space'])
})
