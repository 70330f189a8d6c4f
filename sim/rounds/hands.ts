// The parts of the app behind the buttons that a driver taps. They are loaded anew for each run of the app.
export { reportsOf } from '../../src/home/panels/stopList.ts'
export { isArrived } from '../../src/location/stops/stopTimes.ts'
export { duty } from '../../src/records/log/duty.ts'
export { getTodayList, jobList } from '../../src/records/route/jobList.ts'
