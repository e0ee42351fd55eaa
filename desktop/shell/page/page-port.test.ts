import { afterEach, expect, it, vi } from 'vitest'
import { openPagePort, type PortBinding } from './page-port.ts'

afterEach(() => vi.unstubAllGlobals())

it('lets nothing overtake a long answer, and goes on when one can’t be fetched', async () => {
  const fetched = new Map<string, (answer: Response) => void>()
  vi.stubGlobal('fetch', (path: string) => new Promise((resolve) => fetched.set(path, resolve)))
  const binding: PortBinding<unknown> = () => {}
  const port = openPagePort(binding)
  const receive = (message: object) => binding.receive?.(JSON.stringify(message))
  const heard: unknown[] = []
  port.on('changed', (payload) => heard.push(payload))
  for (const channel of ['rides', 'workouts', 'plans']) {
    port.request(channel, []).then(
      (answer) => heard.push(answer),
      ({ message }) => heard.push(message),
    )
  }

  receive({ channel: 'changed', payload: 'at once' })
  receive({ fetch: '/1', id: 1 })
  receive({ channel: 'changed', payload: 'a ride' })
  receive({ fetch: '/2', id: 2 })
  receive({ id: 3, ok: true, value: 'no plans' })
  fetched.get('/2')?.(new Response('', { status: 404 }))
  await new Promise((resolve) => setTimeout(resolve))
  expect(heard).toEqual(['at once'])

  fetched.get('/1')?.(new Response(JSON.stringify({ id: 1, ok: true, value: 'all rides' })))
  await vi.waitFor(() => expect(heard).toHaveLength(5))
  expect(heard).toEqual([
    'at once',
    'all rides',
    'a ride',
    'The answer could not be fetched (404).',
    'no plans',
  ])
  receive({ channel: 'changed', payload: 'at once again' })
  expect(heard.at(-1)).toBe('at once again')
})
