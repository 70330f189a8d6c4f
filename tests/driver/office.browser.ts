/*
 * Plays the office against the driver's page: a post to the simulated carrier sends a message or
 * starts a call, and the driver answers on the screen. Each test ends by asking the carrier what
 * it has received, because a toast or a closed window does not prove that anything arrived there.
 * Screenshots are saved along the way.
 */
import { expect, type Page, test } from '@playwright/test'
import { expectToast, minutesPassUntil, signIn, startApp } from '../app.ts'

test.use({
  permissions: ['camera', 'microphone'],
  // The function form hands over the options set so far, so they are kept and just args is
  // replaced. The autoplay flag lets video with sound start without a tap.
  launchOptions: async ({ launchOptions }, use) =>
    use({
      ...launchOptions,
      args: [
        '--use-fake-ui-for-media-stream',
        '--use-fake-device-for-media-stream',
        '--autoplay-policy=no-user-gesture-required',
      ],
    }),
})

const office = (page: Page, does: string, data = {}) => page.request.post(`/carrier/${does}`, { data })
const held = async (page: Page) => (await page.request.get('/carrier/holds')).json()
const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/${name}.png` })

test('a message of the office is read, answered and deleted', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await office(page, 'writes', {
    text: 'The receiver moved to <b>dock 7</b>. <a href="https://maps.example/7">Way</a><img src=x onerror="alert(1)">',
  })
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: /^Messages/ }).click()
  const message = page.getByRole('listitem').filter({ hasText: 'dock 7' })
  await expect(message.getByText('New')).toBeVisible()
  await picture(page, 'messages-with-news')

  await message.click()
  await expect(page.getByRole('link', { name: 'Way' })).toBeVisible()
  await page.getByLabel('Your reply').fill('Thanks, there at noon')
  await picture(page, 'messages-reply')
  await page.getByRole('button', { name: 'Send' }).click()
  await expectToast(page, 'Message Sent.')
  // The locator is resolved anew at each use, so this looks at the message as it stands after the
  // reply.
  await expect(message.getByText('New')).toBeHidden()
  await message.click()
  await page.getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(message).toBeHidden()
  expect((await held(page)).received.replies).toMatchObject([{ MSG: 'Thanks, there at noon' }])
})

test('the office calls, and the two see each other until the driver hangs up', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await office(page, 'calls')
  const answer = page.getByRole('button', { name: 'Answer' })
  await minutesPassUntil(page, answer)
  await answer.click()
  const call = page.getByRole('region', { name: 'Video call' })
  await expect(call.getByText('Connected')).toBeVisible()
  await expect(call.getByText('Marcy Dole')).toBeVisible()
  // A video's width is 0 until its stream has delivered a size. Two times true therefore means
  // exactly two videos, both with a picture.
  const playing = () =>
    call
      .locator('video')
      .evaluateAll((videos) => videos.map((video) => (video as HTMLVideoElement).videoWidth > 0))
  await expect.poll(playing).toEqual([true, true])
  await picture(page, 'call')

  await call.getByRole('button', { name: 'Camera' }).click()
  // Pressing Camera must leave both pictures running, so the same check is made again.
  await expect.poll(playing).toEqual([true, true])
  await call.getByRole('button', { name: 'End Chat' }).click()
  await expect(call).toBeHidden()
  // The last status may arrive after the call has left the screen, hence the poll. Before any
  // status is there the answer is undefined, which just leads to another try. The order counts: 1
  // first, then 4.
  await expect
    .poll(async () =>
      (await held(page)).received.callStatus?.map((row: { CALL_STATUS: number }) => row.CALL_STATUS),
    )
    .toEqual([1, 4])
})
