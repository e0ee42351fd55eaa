/** Where the page keeps what it remembers about itself, in the account's settings. */
export const uiSettingKeys = {
  theme: 'ui.theme',
  weekZoom: 'ui.weekZoom',
  firstRunLook: 'ui.firstRunLook',
  signInPrompt: 'ui.signInPrompt',
  todayCards: 'ui.todayCards',
} as const
