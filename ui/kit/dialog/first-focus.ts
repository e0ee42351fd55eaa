/** Takes the focus when it is first drawn, also in a dialog that only opens after that. */
export function firstFocus(wanted: boolean): {
  readonly autoFocus?: true
  readonly 'data-dialog-focus'?: ''
} {
  return wanted ? { autoFocus: true, 'data-dialog-focus': '' } : {}
}
