/*
 * Puts the carrier's banners into the shared record, replacing the former list, and signals that
 * they came. Their images are fetched meanwhile, and the names of those that arrived are
 * remembered, so that later lists fetch only the rest.
 */
import { record } from '../../../core/record.ts'
import { type Banner, banners } from '../../../records/app/banners.ts'
import { listOf, numberOf, objectOf, textOf } from '../../../server/fields.ts'
import { checkForFwFile, documentName } from '../../../server/files/documents.ts'
import { getEditionServer } from '../../../server/hosts/addresses.ts'
import { bannersCame } from '../wishes.ts'

/** The images that are on the phone. The list comes every minute, and they needn't be fetched again. */
const images = record(() => ({ fetched: new Set<string>() }))

export function takeBanners(sent: unknown): void {
  banners.banner = listOf(sent).map(bannerOf)
  const names = banners.banner.flatMap(({ fileName, fileList }) => [
    fileName,
    ...fileList.map(({ name }) => name),
  ])
  // Nothing waits for these fetches: the signal below can be heard before an image is there.
  for (const name of names) if (name && !images.fetched.has(name)) void fetchImage(name)
  bannersCame.emit()
}

async function fetchImage(name: string): Promise<void> {
  // A name is noted only after success, so a failed image is tried again with the next list.
  if (await checkForFwFile(`${getEditionServer()}/app/docs/banner/${name}`)) images.fetched.add(name)
}

function bannerOf(sent: unknown): Banner {
  const banner = objectOf(sent)
  return {
    fileName: documentName(textOf(banner.fileName)),
    showSeconds: numberOf(banner.showTime),
    linkTo: textOf(banner.linkTo),
    bannerPageTitle: textOf(banner.bannerPageTitle),
    bannerBody: textOf(banner.bannerBody),
    fileList: listOf(banner.fileList)
      .map(objectOf)
      .map(({ name, itemid }) => ({ name: documentName(textOf(name)), itemid: textOf(itemid) })),
  }
}
