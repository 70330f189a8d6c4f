import { expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone } from '../../../sim/carrier/driverPhone.ts'
import { getLanguageStr, lang } from '../../i18n/language.ts'
import { checkForAppPackage, checkForFwFile, checkForInvoiceFile } from './documents.ts'
import { loadLanguages } from './languageFile.ts'

/** What lies on the server, by its address; nothing there is a broken line. */
async function phoneWith(files: Record<string, string>) {
  const phone = await driverPhone(openCarrier())
  const asked: string[] = []
  phone.http.server = (url) => {
    asked.push(url)
    return files[url]
  }
  return { phone, asked }
}

const DOCS = 'https://eld.vexaeld.example/app/docs'

test.each([
  { address: `${DOCS}/bill.pdf?stop=4`, file: 'cache/tempfiles/bill.pdf' },
  { address: 'http://localhost:5173/bill.pdf', file: 'cache/tempfiles/bill.pdf' },
  { address: 'http://vexaeld.example/bill.pdf' },
  { address: `${DOCS}/..` },
  { address: `${DOCS}/` },
  { address: `${DOCS}/..\\..\\tabletpair.dat` },
  { address: `${DOCS}/bill\n.pdf` },
  { address: `${DOCS}/v602.apk` },
  { address: '' },
])('the paper at $address becomes $file', async ({ address, file }) => {
  const { asked } = await phoneWith({ [address]: 'a paper' })
  expect(await checkForInvoiceFile(address)).toBe(file)
  expect(asked).toEqual(file ? [address] : [])
})

test('a file is fetched once, however many ask, and again only by force', async () => {
  const image = `${DOCS}/firmware/ELDv2-125.bin`
  const files = { [image]: 'first' }
  const { phone, asked } = await phoneWith(files)
  await Promise.all([checkForFwFile(image), checkForFwFile(image, { force: true }), checkForFwFile(image)])
  await checkForFwFile(image)
  expect(asked).toHaveLength(1)

  files[image] = 'second'
  await checkForFwFile(image, { force: true })
  expect(await phone.files.readText('cache/ELDv2-125.bin')).toMatchObject({ value: 'second' })
})

test("the app's own package comes by its own way only", async () => {
  const address = 'https://eld.vexaeld.example/app/v602.apk'
  await phoneWith({ [address]: 'package' })
  expect(await checkForAppPackage(address)).toBe('cache/tempfiles/v602.apk')
})

test("the server's wordings take the place of the app's, and an error page changes nothing", async () => {
  const address = `${DOCS}/language.txt`
  const files: Record<string, string> = { [address]: 'Language|English\rToday|This very day' }
  await phoneWith(files)
  expect(await loadLanguages()).toBe(true)
  expect([lang(), getLanguageStr('Today')]).toEqual([['English'], 'This very day'])

  files[address] = '<html>We are away'
  await loadLanguages()
  delete files[address]
  expect(await loadLanguages()).toBe(false)
  expect(getLanguageStr('Today')).toBe('This very day')
})
