export { WhatChangedScreen } from './changes/WhatChangedScreen.tsx'
export { HowItWorksScreen } from './how-it-works/HowItWorksScreen.tsx'
export { YouScreen } from './YouScreen.tsx'
