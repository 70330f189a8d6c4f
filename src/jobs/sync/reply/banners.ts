import { notBuilt } from '../../../core/notBuilt.ts'
import { type Banner, banners } from '../../../records/app/banners.ts'
import { getMainAPIServer } from '../../../server/addresses.ts'
import { checkForFwFile, documentName } from '../../../server/documents.ts'
import { listOf, numberOf, objectOf, textOf } from '../../../server/fields.ts'

/** Without any, the home page shows the app's own logo. */
export function takeBanners(sent: unknown): void {
  banners.list = listOf(sent).map(bannerOf)
  if (banners.list.length === 0) return
  const images = banners.list.flatMap(({ fileName, fileList }) => [
    fileName,
    ...fileList.map(({ name }) => name),
  ])
  for (const image of images.filter(Boolean))
    void checkForFwFile(`${getMainAPIServer()}/app/docs/banner/${image}`)
  notBuilt('startBanner')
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
