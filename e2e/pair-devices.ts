import type { Page } from 'playwright-core'

/** Pairs simulated devices by their names, as a rider does it, and stays on the devices screen. */
export async function pairDevices(page: Page, names: readonly string[]): Promise<void> {
  await page.getByRole('link', { name: 'Devices' }).click()
  await page.getByRole('button', { name: 'Add devices' }).click()
  const nearby = page.getByRole('list', { name: 'Nearby devices' })
  for (const name of names) {
    const card = nearby.getByRole('listitem').filter({ hasText: name })
    await card.getByRole('button', { name: 'Pair' }).click()
    await card.getByRole('button', { name: 'Forget…' }).waitFor()
  }
  await page.getByRole('button', { name: 'Done' }).click()
}
