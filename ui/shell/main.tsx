import '../kit/styles.ts'
import { createRoot } from 'react-dom/client'

const { ormelo } = window as unknown as { ormelo: { invoke(channel: string): Promise<unknown> } }

const root = createRoot(document.getElementById('root')!)

ormelo.invoke('app:info').then(
  (info) => root.render(<pre>{JSON.stringify(info, null, 2)}</pre>),
  (error: unknown) => root.render(<p>{String(error)}</p>),
)
