/** The first that stands anywhere in a licence counts. */
const stateAbbrevs =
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

/** Who issued the licence; where it doesn't say so, the carrier's state. */
export function jurisdictionOf(license: string, carrierState: string): string {
  const found = stateAbbrevs.find((code) => license.includes(code)) ?? carrierState.toUpperCase()
  return PROVINCES[found] ?? found
}
