/*
 * Follows two exchanges on a phone-sized page: a rating that is asked for by a command from the
 * truck strip, and a help ticket that the driver writes himself. The first ends when the app drops
 * its button, the second when the carrier's own holdings show the ticket.
 */
import { expect, test } from '@playwright/test'
import type { Holdings } from '../../sim/carrier/holdings.ts'
import { signIn, startApp } from '../app.ts'
import { beginAt } from '../workingDay.ts'

test.use({ viewport: { width: 412, height: 915 } })

test('the support asks how it did, and the driver asks for help', async ({ page }) => {
  await beginAt(page, 9)
  await startApp(page)
  await signIn(page)

  await page.locator('.truck-strip .tab').click()
  await page.getByLabel('Command').selectOption('Ask for a rating')
  await page.getByRole('button', { name: 'Send the command' }).click()
  await expect(page.getByText('Ordered.')).toBeVisible()
  await page.locator('.truck-strip .tab').click()
  // The order reaches the app as a job, so the list is fetched here before the button is looked
  // for.
  await page.evaluate(async () => {
    const { getJobs, WHOLE_LIST } = await import('/src/jobs/sync/getJobs.ts' as string)
    await getJobs(WHOLE_LIST)
  })
  await page.getByRole('button', { name: 'Rating' }).click()
  await page.getByRole('button', { name: 'Great' }).click()
  await expect(page.getByRole('button', { name: 'Rating' })).toBeHidden()

  await page.getByRole('button', { name: 'Open a Help Ticket' }).click()
  await page.getByLabel('Enter Ticket Details').fill('The screen is dark')
  await page.getByRole('button', { name: 'Send' }).click()
  // The short text is refused and the form stays open; the next `fill` replaces that text.
  await expect(page.getByText('Please provide more detail')).toBeVisible()
  await page.getByLabel('Enter Ticket Details').fill('The screen is dark since I took the other truck')
  await page.getByLabel('Contact Number').fill('(417) 555-0123')
  await page.getByRole('button', { name: 'Send' }).click()
  await expect(page.getByLabel('Contact Number')).toBeHidden()
  // The form may close before the ticket has arrived, hence the poll. Comparing the whole list
  // also proves that the refused text was never sent, and the good one not twice.
  await expect
    .poll(async () => {
      const held = (await (await page.request.get('/carrier/holds')).json()) as Holdings
      return held.received.tickets?.map(({ NOTES }) => NOTES)
    })
    .toEqual(['Driver Contact: (417) 555-0123  \nThe screen is dark since I took the other truck'])
})
