/*
 * Checks how documents, firmware, the app's package and wordings get from the server to the phone.
 * A simulated phone answers from a table of addresses and notes each request, so the tests can
 * tell a file that was fetched from one that was already there or was refused. Tests change the
 * table midway to give the same address a new content or none.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone } from '../../../sim/carrier/driverPhone.ts'
import { getLanguageStr, lang } from '../../i18n/language.ts'
import { checkForAppPackage, checkForFwFile, checkForInvoiceFile } from './documents.ts'
import { loadLanguages } from './languageFile.ts'

/** A phone whose server has these files, by their addresses. For any other address the connection breaks. */
async function phoneWith(files: Record<string, string>) {
  const phone = await driverPhone(openCarrier())
  const asked: string[] = []
  // The table is read at each request, so later changes to `files` take effect.
  phone.http.server = (url) => {
    asked.push(url)
    return files[url]
  }
  return { phone, asked }
}

const DOCS = 'https://eld.vexaeld.example/app/docs'

// In turn: plain http, a name of dots, no name, backslashes, a control character, the app's own
// package, and no address at all.
test.each([
  { address: 'http://vexaeld.example/bill.pdf' },
  { address: `${DOCS}/..` },
  { address: `${DOCS}/` },
  { address: `${DOCS}/..\\..\\tabletpair.dat` },
  { address: `${DOCS}/bill\n.pdf` },
  { address: `${DOCS}/v602.apk` },
  { address: '' },
])('nothing is fetched from $address', async ({ address }) => {
  // The server does have a file at each address, so an empty `asked` proves that the refusal comes
  // before any request.
  const { asked } = await phoneWith({ [address]: 'a paper' })
  expect([await checkForInvoiceFile(address), asked]).toEqual([undefined, []])
})

test('each paper is a file of its own, also where several stops have a "bill.pdf"', async () => {
  const papers = ['4711/bill.pdf', '4712/bill.pdf', 'bill.pdf?stop=4', 'bill.pdf?stop=5']
  // Plain http is accepted here because the host is the device itself.
  const local = 'http://localhost:5173/bill.pdf'
  const addresses = [local, ...papers.map((paper) => `${DOCS}/${paper}`)]
  const { phone } = await phoneWith(Object.fromEntries(addresses.map((address) => [address, address])))
  // The second round finds each paper stored. It would bring the wrong content if a later
  // "bill.pdf" had replaced an earlier one.
  for (const address of [...addresses, ...addresses]) {
    const file = await checkForInvoiceFile(address)
    expect(file).toMatch(/\.pdf$/)
    expect(await phone.files.readText(file!)).toMatchObject({ value: address })
  }
})

test('a file is fetched once, however many ask, and again only by force', async () => {
  const image = `${DOCS}/firmware/ELDv2-125.bin`
  const files = { [image]: 'first' }
  const { phone, asked } = await phoneWith(files)
  // All three aim at the same path, so they share one download, the forced call included.
  await Promise.all([checkForFwFile(image), checkForFwFile(image, { force: true }), checkForFwFile(image)])
  await checkForFwFile(image)
  expect(asked).toHaveLength(1)

  // The path stays the same, so without `force` the stored first image would be returned.
  files[image] = 'second'
  await checkForFwFile(image, { force: true })
  expect(await phone.files.readText('cache/ELDv2-125.bin')).toMatchObject({ value: 'second' })
})

test("the app's own package comes by its own way only", async () => {
  const address = 'https://eld.vexaeld.example/app/v602.apk'
  await phoneWith({ [address]: 'package' })
  // The name carries no mark made from the address, unlike that of an invoice.
  expect(await checkForAppPackage(address)).toBe('cache/tempfiles/v602.apk')
})

test("the server's wordings take the place of the app's, and an error page changes nothing", async () => {
  const address = `${DOCS}/language.txt`
  const files: Record<string, string> = { [address]: 'Language|English\rToday|This very day' }
  await phoneWith(files)
  expect(await loadLanguages()).toBe(true)
  expect([lang(), getLanguageStr('Today')]).toEqual([['English'], 'This very day'])

  // This download succeeds but holds no wordings; after the deletion below the download itself
  // fails. The earlier wording must outlast both.
  files[address] = '<html>We are away'
  await loadLanguages()
  delete files[address]
  expect(await loadLanguages()).toBe(false)
  expect(getLanguageStr('Today')).toBe('This very day')
})
