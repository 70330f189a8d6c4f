// The parts of the app that a driver uses, and those that an officer looks at. They are loaded anew for each run of the app.
export { openDutyEdit } from '../../src/editor/dutyEdit/dutyEditPage.ts'
export { selectMoveType } from '../../src/editor/moves/selectMoveType.ts'
export { setCurrentLogDate } from '../../src/elog/day/shownDay.ts'
export { openFuelStop } from '../../src/inspection/fuel/fuelStop.ts'
export { chooseCurrentDuty, saveCurrentDuty } from '../../src/recording/popup/dutyPopup.ts'
export { inFile, onPage, onPaper, onScreen } from '../officer/windows.ts'
export * from '../yard/hands.ts'
