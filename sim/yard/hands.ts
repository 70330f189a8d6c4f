// Loaded anew for each run of the app: what a driver's hands reach when he changes his vehicle.
export { pushPage } from '../../src/core/screen/pages/pageStack.ts'
export { emptyForm } from '../../src/inspection/record/form.ts'
export { saveInspection } from '../../src/inspection/record/saveInspection.ts'
export { signVehicleRecord } from '../../src/inspection/record/vehicleSignature.ts'
export { logOut } from '../../src/login/signOut/logOut.ts'
export { openStartDay } from '../../src/login/startDay/startDay.ts'
export { openManifest } from '../../src/manifest/today/manifestPage.ts'
export { setCurrentDuty } from '../../src/recording/dutyChange.ts'
