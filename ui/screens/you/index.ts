export { WhatChangedScreen } from './changes/WhatChangedScreen.tsx'
export { YouScreen } from './YouScreen.tsx'
