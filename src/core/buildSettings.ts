// All that a carrier can set when it builds the app, with the defaults. The carrier writes its own values into a JSON file with
// the same sections and names; docs/carrier.md tells how the build gets that file.

export type Flag = 0 | 1

/** What an edition of the app switches on. */
const edition = {
  /** Works with the `lite` servers. The driver types the number of his truck instead of choosing it from the carrier's list. */
  liteVer: 0 as Flag,
  /** A plain hours-of-service build. */
  drav: 1 as Flag,
  /** 1 or 2: white-label builds; 2 has the commercial-vehicle server. */
  vexaeld: 2 as 0 | 1 | 2,
  /** This and the next: brands whose home page shows gauges of the hours left. */
  brisoleld: 0 as Flag,
  halveld: 0 as Flag,
  /** Canada: its rules and its device checks. */
  canadaSpecific: 0 as Flag,
  /** The PT30 engine device may be used. */
  pacificTrackEnabled: 0 as Flag,
  /** A demonstration: shows no errors. */
  vorlDemo: 0 as Flag,
  /** The agricultural exemption and its tools. */
  agriculture: 0 as Flag,
  /** Oil, gas and mining. */
  ogm: 0 as Flag,
  shortHaulDriver: 0 as Flag,
  construction: 0 as Flag,
  waste: 0 as Flag,
  /** Buses: the passenger-carrying rules. */
  passenger: 0 as Flag,
  limo: 0 as Flag,
  cmv: 0 as Flag,
  teamDriver: 0 as Flag,
  /** For a partner whose own app on the phone reads who is signed in here. */
  pellow: 0 as Flag,
}

const product = {
  productName: 'Vexa ELD for CMV',
  /** The application id in the stores. */
  fullProductName: 'com.vexaeld.cmv',
  /** The server knows the part of the app that pairs trucks by this id. It is the same in every build. */
  truckFinderID: 'vaz.ovevaruzodad.ezezevu',
  whiteLabelUrl: 'https://www.vexaeld.example',
  loginLogo: 'LogoLogin.png',
  homeLogo: 'LogoLogin.png',
  /** The ELD identifier under which the app is registered. */
  productCode: 'QT48RW',
  productRegistrationID: 'K7VA',
  certFile: 'vexaeld-certificateoftesting.png',
  modelNumber: 'VEXA100',
  buildnum: 1897,
  appVersion: '6.0.1.0',
  apiVer: '6010',
  compressCommData: 1 as Flag,
  /** The support's commands tell their time as seconds since this instant (s since 1970). The carrier's server counts from the same one. */
  commandEpoch: 1_577_836_800,
  /** E-mail addresses, joined by ",", with which the app stores sign in to try the app. They aren't asked for a home terminal. */
  storeReviewAccounts: '',
  /** 1: an error that no code has caught starts the app anew. */
  restartOnError: 0 as Flag,
}

/** All are asked over https. One that ends in a dot lies in `domain`: "cmv." is "cmv.vexaeld.example". A port may follow. */
const servers = {
  /** The best-server service may name hosts of this domain only. */
  domain: 'vexaeld.example',
  /** The host of this build's edition. */
  webServer: 'cmv.',
  commercialVehicle: 'cmv.',
  agriculture: 'ag.',
  /** The first is the lite server itself; the others take turns. */
  lite: ['lite.', 'lite1.', 'lite2.', 'lite3.', 'lite4.', 'lite5.'],
  /** The product family's main server. */
  family: 'eld.',
  bestServer: 'find.',
  engineSamples: 'engine.',
  accessoryLog: 'accessories.',
  /** Lets a driver into a video call with the office. */
  videoCalls: 'calls.',
  /** The carrier's invoicing system. */
  invoicing: 'invoices.',
  /** Names positions and finds addresses. */
  mapVendor: 'maps.',
}

/** How the check value of a block of engine samples is made. Your engine-sample server knows the right numbers: these are stand-ins. */
const sampleCheck = {
  /** Which bits of the block's sum count, and by how many places they are then shifted to the right. */
  mask: 0xffff_ffff,
  shift: 4,
  /** Where the value's four digits begin in the hexadecimal MD5 digest of that number: 0 to 28. */
  firstDigit: 0,
}

const videoCalls = {
  /** The file of the conference server's client library, which becomes part of the app. Without it there are no video calls. */
  clientLibrary: '',
  /** Tells the server that lets drivers into calls which carrier is asking. */
  accountToken: '',
  sessionKey: '',
}

const hosting = {
  /** The path under which the app is served, with a slash at both ends. Serve one app from a host: all that it serves share one store. */
  path: '/',
}

/** Each is the first value of the setting of its name. Whoever can fetch the app can read them. */
const secrets = {
  /** Ends the roadside view, for carriers whose own unlock code is zero. */
  DEFAULT_UNLOCK_CODE: '7264',
  /** Sent with each file, so that the server takes it. */
  UPLOAD_HEADER_TOKEN: 'nujcbvXjovn',
  /** For the network that the engine device opens itself. */
  IOSIX_WIFI_PASSWORD: 'a1c3e5b790',
  /** Sent with new firmware to the engine device's web server. */
  FIRMWARE_FORM_KEY: '908172',
  /** For the commands to the J1939/J1708 device. */
  RUN_COMMAND_PASSWORD: 'KOVTI_DLRQ_70586',
  /** For the fuel-additive doser. */
  DOSER_PASSWORD: 'u3860495',
  DOSER_ADMIN_PASSWORD: 'a5092831',
  /** The carrier gets its own from the map vendor. */
  MAP_API_KEY: '',
}

export const DEFAULTS = { edition, product, servers, sampleCheck, videoCalls, hosting, secrets }

export type BuildSettings = typeof DEFAULTS

/** The build replaces this name by the carrier's settings. A test in Node has none. */
declare const BUILD_SETTINGS: BuildSettings | undefined

export const buildSettings = typeof BUILD_SETTINGS === 'undefined' ? DEFAULTS : BUILD_SETTINGS
