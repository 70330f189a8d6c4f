import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { getJobs, WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { goToBannerURL } from './openBanner.ts'
import { homeBanner } from './rotation.ts'

const TIRES = { fileName: '../docs/tires.png', showTime: 10, linkTo: 'https://tires.example/sale' }
const WINTER = { fileName: 'winter.png', showTime: 20, linkTo: 'banner.html', bannerPageTitle: 'Winter' }
const FUEL = { fileName: 'fuel.png', showTime: 5, linkTo: 'javascript:alert(1)' }

async function home(wish: Parameters<typeof simulatedDay>[0] = {}) {
  const day = await simulatedDay(wish)
  const { phone, server, time, truck } = day
  for (const name of ['tires', 'winter', 'fuel']) await phone.files.write(`cache/${name}.png`, name)
  return {
    phone,
    time,
    truck,
    async hears(BANNER: unknown[] = []) {
      server.holdings.switches.BANNER = BANNER
      await getJobs(WHOLE_LIST)
      await time.settled()
    },
    /** What the driver sees in the next seconds, one after the other. */
    async sees(seconds: number) {
      const seen: string[] = []
      for (let second = 0; second < seconds; second++) {
        await time.passes(SECOND)
        const name = homeBanner.shown?.fileName ?? 'nothing'
        if (seen.at(-1) !== name) seen.push(name)
      }
      return seen
    },
  }
}

test('the banners take turns, from the second one on, until the carrier has none', async () => {
  const { hears, sees } = await home()
  await hears([TIRES, WINTER, FUEL])
  expect(await sees(19)).toEqual(['winter.png'])
  expect(await sees(16)).toEqual(['winter.png', 'fuel.png', 'tires.png'])
  await hears()
  expect(await sees(2)).toEqual(['nothing'])
})

test('no banner changes while the truck moves', async () => {
  const { truck, hears, sees } = await home({ engineDevice: true })
  await hears([TIRES, WINTER, FUEL])
  truck.drive()
  await sees(60)
  expect(await sees(60)).toHaveLength(1)
  truck.brake()
  await sees(30)
  expect(await sees(60)).not.toHaveLength(1)
})

test('a tap opens what the driver sees, also when the list has just come anew', async () => {
  const { hears, phone, time } = await home()
  await hears([TIRES, WINTER])
  await time.passes(2 * SECOND)
  await goToBannerURL()
  expect(topPage()).toBe('banner')

  await hears([TIRES, WINTER])
  expect(homeBanner.shown?.fileName).toBe('tires.png')
  await goToBannerURL()
  expect(phone.browser.went).toEqual(['https://tires.example/sale'])
})

test('a banner leads to the web or to its page, and nowhere else', async () => {
  const { hears, phone, time } = await home()
  await hears([FUEL])
  await time.passes(MINUTE)
  expect(homeBanner.shown).toBeDefined()
  await goToBannerURL()
  expect(phone.browser.went).toEqual([])
})
