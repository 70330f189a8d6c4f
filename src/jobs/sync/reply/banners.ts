import { type Banner, banners } from '../../../records/app/banners.ts'
import { listOf, numberOf, objectOf, textOf } from '../../../server/fields.ts'
import { checkForFwFile, documentName } from '../../../server/files/documents.ts'
import { getMainAPIServer } from '../../../server/hosts/addresses.ts'
import { bannersCame } from '../wishes.ts'

/** Without any, the home page shows the app's own logo. */
export function takeBanners(sent: unknown): void {
  banners.banner = listOf(sent).map(bannerOf)
  const images = banners.banner.flatMap(({ fileName, fileList }) => [
    fileName,
    ...fileList.map(({ name }) => name),
  ])
  for (const image of images.filter(Boolean))
    void checkForFwFile(`${getMainAPIServer()}/app/docs/banner/${image}`)
  bannersCame.emit()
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
