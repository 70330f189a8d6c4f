import type { ConferenceClient } from './conferenceClient.ts'

/** Stands in for the conference server's client library where the build settings name none. */
export default undefined as ConferenceClient | undefined
