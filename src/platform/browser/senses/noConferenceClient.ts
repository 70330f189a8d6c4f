import type { ConferenceClient } from './conferenceClient.ts'

/** The build puts this file in place of the conference server's client library if the build settings name none. */
export default undefined as ConferenceClient | undefined
