/** Keeps the browser and password managers from offering to fill a field. */
export const noAutofillMarks = {
  autoComplete: 'off',
  'data-1p-ignore': '',
  'data-lpignore': 'true',
  'data-bwignore': '',
  'data-form-type': 'other',
} as const
