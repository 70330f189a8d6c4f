// What the driver taps on, in the app that was started last.
export { reportsOf } from '../../src/home/panels/stopList.ts'
export { isArrived } from '../../src/location/stops/stopTimes.ts'
export { getTodayList, jobList } from '../../src/records/route/jobList.ts'
