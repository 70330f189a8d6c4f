const STATES =
  `AL AK AS AZ AR CA CO CT DE DC FM FL GA GU HI ID IL IN IA KS KY LA ME MH MD MA MI MN MS MO MT NE NV NH NJ NM NY NC ND
  MP OH OK OR PW PA PR RI SC SD TN TX UT VT VI VA WA WV WI WY AE AA AP`.split(/\s+/)

const PROVINCES: Record<string, string> = {
  ALBERTA: 'AB',
  'BRITISH COLUMBIA': 'BC',
  MANITOBA: 'MB',
  'NEW BRUNSWICK': 'NB',
  NEWFOUNDLAND: 'NL',
  'NOVA SCOTIA': 'NS',
  'NORTHWEST TERRITORIES': 'NT',
  NUNAVUT: 'NU',
  ONTARIO: 'ON',
  'PRINCE EDWARD ISLAND': 'PE',
  QUEBEC: 'QC',
  SASKATCHEWAN: 'SK',
  YUKON: 'YT',
}

const CODES = [...STATES, ...Object.values(PROVINCES)]

/** The state of a licence: "TX" in "D12-345 TX". Without a code at its end: the first state named in it, or else the carrier's. */
export function jurisdictionOf(license: string, carrierState: string): string {
  const [, behind = ''] = /\s(\S+)\s*$/.exec(license.toUpperCase()) ?? []
  if (CODES.includes(behind)) return behind
  const found = STATES.find((code) => license.includes(code)) ?? carrierState.toUpperCase()
  return PROVINCES[found] ?? found
}
