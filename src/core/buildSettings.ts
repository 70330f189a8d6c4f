// All that a carrier can set when it builds the app, with the values that count where it sets nothing. Its own stand in a
// JSON file with the same sections and names; docs/carrier.md tells how the build gets it.

export type Flag = 0 | 1

/** What an edition of the app switches on. */
const edition = {
  /** Works with the `lite` servers. */
  liteVer: 0 as Flag,
  /** A plain hours-of-service build. */
  drav: 1 as Flag,
  /** 1 or 2: white-label builds; 2 has the commercial-vehicle server. */
  vexaeld: 2 as 0 | 1 | 2,
  brisoleld: 0 as Flag,
  halveld: 0 as Flag,
  /** Canada: its rules, its device checks and its output file. */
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
  pellow: 0 as Flag,
}

const product = {
  productName: 'Vexa ELD for CMV',
  /** The application id in the stores. */
  fullProductName: 'com.vexaeld.cmv',
  /** By which the server knows the part of the app that pairs trucks: the same in every build. */
  truckFinderID: 'vaz.ovevaruzodad.ezezevu',
  whiteLabelUrl: 'https://www.vexaeld.example',
  loginLogo: 'LogoLogin.png',
  homeLogo: 'LogoLogin.png',
  /** The ELD identifier under which the device is registered. */
  productCode: 'QT48RW',
  productRegistrationID: 'K7VA',
  certFile: 'vexaeld-certificateoftesting.png',
  modelNumber: 'VEXA100',
  buildnum: 1897,
  appVersion: '6.0.1.0',
  apiVer: '6010',
  compressCommData: 1 as Flag,
  /** From here the support's commands count their seconds (s since 1970). The carrier's server has the same. */
  commandEpoch: 1_577_836_800,
  /** E-mail addresses by which the app stores try the app: nobody asks them for a home terminal. Joined by ",". */
  storeReviewAccounts: '',
  /** An error that nobody has caught starts the app anew. */
  restartOnError: 0 as Flag,
}

/** Hosts, with a port where they need one. A host that ends in a dot lies in `domain`. All are asked over https. */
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

/** The check value of a block of engine samples. They must be the engine-sample server's own: these are stand-ins. */
const sampleCheck = {
  /** The bits of the block's sum that count, and by how many they are shifted to the right. */
  mask: 0xffff_ffff,
  shift: 4,
  /** Where the value's four digits begin in the hexadecimal MD5 digest of that number: 0 to 28. */
  firstDigit: 0,
}

const videoCalls = {
  /** The file of the conference server's client library, which becomes part of the app. Without it there are no video calls. */
  clientLibrary: '',
  /** By which the server that lets drivers into calls knows the carrier. */
  accountToken: '',
  sessionKey: '',
}

const hosting = {
  /** Under which the app is served, with a slash at both ends. One app to a host: all there share one store. */
  path: '/',
}

/** First values of the settings of these names. Whoever can fetch the app can read them. */
const secrets = {
  /** Ends the roadside view, for carriers whose own unlock code is zero. */
  DEFAULT_UNLOCK_CODE: '7264',
  /** Goes with files to the server. */
  UPLOAD_HEADER_TOKEN: 'nujcbvXjovn',
  /** Of the engine device's own network. */
  IOSIX_WIFI_PASSWORD: 'a1c3e5b790',
  /** Under which the engine device's web server takes new firmware. */
  FIRMWARE_FORM_KEY: '908172',
  /** Of the J1939/J1708 device. */
  RUN_COMMAND_PASSWORD: 'KOVTI_DLRQ_70586',
  /** Of the fuel-additive doser. */
  DOSER_PASSWORD: 'u3860495',
  DOSER_ADMIN_PASSWORD: 'a5092831',
  /** Of the map vendor, who gives each customer his own. */
  MAP_API_KEY: '',
}

export const DEFAULTS = { edition, product, servers, sampleCheck, videoCalls, hosting, secrets }

export type BuildSettings = typeof DEFAULTS

/** Put in by the build. A test in Node has none. */
declare const BUILD_SETTINGS: BuildSettings | undefined

export const buildSettings = typeof BUILD_SETTINGS === 'undefined' ? DEFAULTS : BUILD_SETTINGS
