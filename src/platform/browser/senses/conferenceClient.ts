// The part of the conference server's published client library that the app uses. The names are the library's.

export type ClientTrack = {
  isLocal(): boolean
  getParticipantId(): string
  getType(): 'audio' | 'video'
  attach(to: HTMLMediaElement): void
  detach(from: HTMLMediaElement): void
  /** For this phone's own tracks only. */
  getTrack(): MediaStreamTrack
  mute(): Promise<unknown>
  unmute(): Promise<unknown>
  dispose(): Promise<unknown>
}

export type ClientRoom = {
  on(event: string, hear: (...news: never[]) => void): void
  setReceiverVideoConstraint(height: number): void
  setSenderVideoConstraint(height: number): Promise<unknown>
  setDisplayName(name: string): void
  /**
   * Undefined for somebody the room doesn't know, and the name is undefined if there is none;
   * `listenIn` turns both into an empty name.
   */
  getParticipantById(id: string): { getDisplayName(): string | undefined } | undefined
  addTrack(track: ClientTrack): Promise<unknown>
  /**
   * Null stands for no track: as `old` when there was no picture before, as `by` when
   * `switchCamera` couldn't open the other camera.
   */
  replaceTrack(old: ClientTrack | null, by: ClientTrack | null): Promise<unknown>
  join(): void
  leave(): Promise<unknown>
}

export type ClientConnection = {
  addEventListener(event: string, hear: () => void): void
  connect(): void
  disconnect(): Promise<unknown>
  initJitsiConference(room: string, options: object): ClientRoom
}

export type ConferenceClient = {
  init(options: object): void
  setLogLevel(level: string): void
  logLevels: { INFO: string }
  events: { connection: Record<string, string>; conference: Record<string, string> }
  JitsiConnection: new (app: string, token: string, options: object) => ClientConnection
  /**
   * If this fails, `open` in conference.ts gives an empty list. `ownTracks` then asks for sound
   * and picture separately, so that one missing device doesn't cost the driver the other.
   */
  createLocalTracks(options: { devices: string[]; facingMode: string }): Promise<ClientTrack[]>
}
