import { join } from 'node:path'
import react from '@vitejs/plugin-react'
import { root } from './run.mjs'

/** The page as it is developed: from its sources, without the application behind it. */
export default {
  root: join(root, 'ui/shell'),
  plugins: [react()],
  server: { host: '127.0.0.1', fs: { allow: [root] } },
}
