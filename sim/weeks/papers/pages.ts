// What a driver writes down about his truck: the page of each paper, and what he enters there.
import type { PageName } from '../../../src/core/screen/pages/pageNames.ts'
import { SECOND } from '../../../src/core/text/units.ts'
import type { ElogRow } from '../../../src/records/log/elogRow.ts'

const hands = {
  database: () => import('../../../src/config/db.ts'),
  us: () => import('../../../src/inspection/us/usInspection.ts'),
  canadian: () => import('../../../src/inspection/canadian/canadianInspection.ts'),
  fuel: () => import('../../../src/inspection/fuel/fuelStop.ts'),
  repair: () => import('../../../src/inspection/maintenance/fieldMaintenance.ts'),
  resolution: () => import('../../../src/inspection/maintenance/fieldResolution.ts'),
}

type Page = Pick<
  ReturnType<Awaited<ReturnType<typeof hands.fuel>>['openFuelStop']>,
  'page' | 'takePicture' | 'sign' | 'exit' | 'touched'
> & { errors: { value: object } }

export type Paper = {
  name: string
  opens: PageName
  /** Of its record at the carrier. */
  type: number
  /** Of its row in the log. */
  status?: number
  /** It tells the truck's odometer. */
  hasOdometer?: boolean
  /** The page as the driver finds it, which he may have filled in before. */
  open(): Promise<{ page: Page; isFilled: boolean; fill(): void }>
}

const now = () => Math.floor(Date.now() / SECOND) * SECOND
const DEFECT = { comments: 'Needs a look', postInspection: 1 } as const

/** `assetType`: 1 for the truck, 2 for the trailer. `trip`: 2 before it, 3 after it. */
export const inspection = (assetType: 1 | 2, trip: 2 | 3, hasDefect: boolean): Paper => ({
  ...{ name: `inspection ${assetType}/${trip}`, opens: 'inspection', type: trip },
  status: trip + (assetType === 2 ? 6 : 4),
  hasOdometer: assetType === 1,
  async open() {
    const page = (await hands.us()).openUsInspection({ inspTime: now() })
    const { form, shownOdometer } = page
    const fill = () => {
      Object.assign(form, { assetType, trip, postInspection: 0 })
      if (assetType === 2) form.trailerAssetName ||= 'Trailer 5302'
      if (hasDefect) {
        form.checkList.find((item) => item.assetType === assetType)!.ok = false
        Object.assign(form, DEFECT)
      }
      shownOdometer.value ||= 256_100
    }
    return { page, isFilled: form.trip !== undefined, fill }
  },
})

export const canadian = (trip: 1 | 2, hasDefect: boolean): Paper => ({
  ...{ name: `Canadian inspection ${trip}`, opens: 'inspectionca', type: 100 + trip, status: 100 + trip },
  hasOdometer: true,
  async open() {
    const page = (await hands.canadian()).openCanadianInspection({ inspTime: now() })
    const { form, shownOdometer } = page
    const fill = () => {
      Object.assign(form, { trip, postInspection: 0 })
      if (hasDefect) Object.assign(form, DEFECT).checkList[3].ok = false
      shownOdometer.value ||= 256_100
    }
    return { page, isFilled: form.trip !== undefined, fill }
  },
})

/** In Canada a repair is told by a further inspection: of the same duty, ten seconds after the one that found the defects. */
export const canadianRepair = (mended: ElogRow): Paper => ({
  ...{ name: 'Canadian repair', opens: 'inspectionca', type: 102, status: 102 },
  async open() {
    const { db } = await hands.database()
    const [row] = await db.read<ElogRow>('SELECT rowid, * FROM elog WHERE inspectiontime = ?', [
      mended.inspectiontime,
    ])
    const { openCanadianInspection } = await hands.canadian()
    const inspTime = Number(row.inspectiontime) + 10 * SECOND
    const page = openCanadianInspection({ inspTime, dutyRow: row, mended: row })
    const { form, shownOdometer } = page
    const fill = () => {
      Object.assign(form, { trip: 2, postInspection: 0, comments: 'The mirror is a new one' })
      shownOdometer.value ||= 256_100
    }
    return { page, isFilled: form.comments !== '', fill }
  },
})

export const fuel: Paper = {
  ...{ name: 'fuel', opens: 'assets', type: 1, status: 30 },
  hasOdometer: true,
  async open() {
    const page = (await hands.fuel()).openFuelStop()
    const fill = () => void Object.assign(page.form, { gallons: 90, fuelCost: 300 })
    return { page, isFilled: page.form.gallons !== '', fill }
  },
}

export const repair: Paper = {
  ...{ name: 'repair', opens: 'fieldmaint2', type: 7 },
  hasOdometer: true,
  async open() {
    const page = (await hands.repair()).openFieldMaintenance()
    const entries = { assetType: 1, resolution: 'New mirror', resolvedBy: 'Hank' }
    const fill = () => void Object.assign(page.fldMaint, entries)
    return { page, isFilled: page.fldMaint.resolution !== '', fill }
  },
}

export const resolution = (mended: ElogRow): Paper => ({
  ...{ name: 'resolution', opens: 'fieldmaint', type: 6 },
  async open() {
    const page = (await hands.resolution()).openFieldResolution({ mended })
    const entries = { resolution: 'The mirror is a new one', resolvedBy: 'Hank' }
    return { page, isFilled: page.form.resolution !== '', fill: () => void Object.assign(page.form, entries) }
  },
})
