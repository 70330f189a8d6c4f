// What the driver declares for a log day stands twice on the phone: in the day's summary, for the last two weeks, and in
// its manifest, for half a year. The server calls some of it differently there.
import { configNumber } from '../../config/settings.ts'
import type { DaySummary, Declared } from '../../records/log/eldSummaryObj.ts'
import type { Manifest } from '../../records/route/routeData.ts'

export const declaredIn = (manifest: Manifest): Declared => ({
  RouteTractorID: manifest.RouteTracktorID,
  RouteTractorLicense: manifest.LicensePlate,
  RouteTruckNumber: manifest.TruckNumber,
  RouteTrailerID: manifest.RouteTrailerID,
  LteTrailerNumber: manifest.LteTrailerNumber,
  CoDriverID: manifest.CoDriverID,
  CoDriverName: manifest.CoDriverName,
  RouteTrackingID: manifest.RouteTrackingID,
  RouteODEnd: manifest.RouteODEnd,
  StartOdometerAOBRD: manifest.StartOdometerAOBRD,
  EndOdometerAOBRD: manifest.EndOdometerAOBRD,
})

/** As a manifest holds it. */
export const inManifest = (declared: Declared) =>
  ({
    RouteTracktorID: declared.RouteTractorID,
    LicensePlate: declared.RouteTractorLicense,
    TruckNumber: declared.RouteTruckNumber,
    RouteTrailerID: [...declared.RouteTrailerID],
    LteTrailerNumber: declared.LteTrailerNumber,
    CoDriverID: declared.CoDriverID,
    CoDriverName: declared.CoDriverName,
    RouteTrackingID: declared.RouteTrackingID,
    RouteODEnd: declared.RouteODEnd,
    StartOdometerAOBRD: declared.StartOdometerAOBRD,
    EndOdometerAOBRD: declared.EndOdometerAOBRD,
  }) satisfies Partial<Manifest>

export const manifestOf = (summary: DaySummary): Manifest => ({
  ...inManifest(summary),
  RouteDay: summary.RouteDay,
  RouteID: summary.LogID,
  RouteODStart: summary.RouteODStart,
  EditedOdometer: summary.EditedOdometer,
  FMCSAAuthentication: summary.FMCSAAuth,
  AllowDriveUpdate: configNumber('ALLOW_DRIVE_UPDATE'),
})

/** Of a day that nobody knows anything about. It is kept under the recorder rule that the carrier says. */
export const emptyManifest = (RouteDay: number): Manifest => ({
  RouteDay,
  RouteID: 0,
  RouteODStart: null,
  RouteODEnd: null,
  StartOdometerAOBRD: null,
  EndOdometerAOBRD: null,
  EditedOdometer: 0,
  RouteTracktorID: 0,
  TruckNumber: '',
  LicensePlate: '',
  RouteTrailerID: [],
  LteTrailerNumber: '',
  CoDriverID: 0,
  CoDriverName: '',
  RouteTrackingID: '',
  FMCSAAuthentication: '',
  AllowDriveUpdate: -1,
})
