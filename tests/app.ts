import { expect, type Page } from '@playwright/test'
import type { PageOptions } from '../src/core/screen/pageStack.ts'

export async function startApp(page: Page, url = '/'): Promise<void> {
  await page.goto(url)
  await expect(page.getByText('Starting up . . .')).toBeHidden()
  await expect(page.locator('ion-nav h1')).toBeVisible()
}

/** As a service opens it. */
export const openPage = (page: Page, name: string, options: PageOptions = {}) =>
  page.evaluate(
    async ([name, options]) => {
      const { pushPage } = await import('/src/core/screen/pageStack.ts' as string)
      await pushPage(name, options)
    },
    [name, options] as const,
  )

/** Dale drives for the simulated carrier. */
export async function signIn(page: Page): Promise<void> {
  await page.getByLabel('Email address').fill('dale.hutchins@springriver.example')
  await page.getByLabel('Password', { exact: true }).fill('bluejay7')
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.getByText('Central').click()
  await page.getByRole('button', { name: 'Use this time zone' }).click()
  await expect(page.getByRole('button', { name: 'Use this time zone' })).toBeHidden()
}
