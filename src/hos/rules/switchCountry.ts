import { chosenRestart, isExempt } from '../../config/facts/ruleChoices.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import {
  CANADIAN_RULES,
  canadianCycleType,
  cycleName,
  getCycleCountry,
  type RuleCountry,
  US_RULES,
} from '../../core/cycles.ts'
import { saveEldEdits } from '../../elog/events/eldEvents.ts'
import { lte } from '../../records/carrier/lte.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'

type Rules = { country: RuleCountry; cycle: number }

let isChanging = false
let wanted: Rules | undefined

/** The driver has chosen the country, or crossed a border. Of changes that come meanwhile, only the last one follows. */
export async function setCurrentCountryRules(country: RuleCountry, cycle: number): Promise<void> {
  if (isChanging) {
    wanted = { country, cycle }
    return
  }
  isChanging = true
  try {
    await change({ country, cycle })
  } finally {
    isChanging = false
  }
  const next = wanted
  wanted = undefined
  if (next && next.country !== configNumber('RULE_COUNTRY'))
    await setCurrentCountryRules(next.country, next.cycle)
}

/** The restarts of the Canadian cycles, as the settings number them. */
const HOURS_36 = 3
const HOURS_72 = 4

async function change({ country, cycle }: Rules): Promise<void> {
  const name = country === US_RULES ? 'US' : 'Candian'
  const isCanadianCycle = getCycleCountry(cycle) === CANADIAN_RULES
  const RESTART_CYCLE = isCanadianCycle ? restartOfCanadian(cycle) : chosenRestart(country)
  // An exempt driver is exempt in both countries.
  const isFree = isExempt()
  void saveEldEdits(`Setting Country Rules to ${name}, ${isFree ? 'Exempt Driver' : cycleName(cycle)}`)
  const ofProfile = isFree ? {} : { cycle, restartCycle: RESTART_CYCLE }
  Object.assign(lte, { changes: 1, ruleCountry: country, ...ofProfile })
  const ofCountry = isCanadianCycle
    ? { CANADA_CYCLE_SELECTION: cycle, CANADA_RESTART_CYCLE_SELECTION: RESTART_CYCLE }
    : { US_CYCLE_SELECTION: cycle }
  await storeSettings({
    RULE_COUNTRY: country,
    RULE_COUNTRY_SINCE: Date.now(),
    ...(isFree ? {} : { CYCLE: cycle, RESTART_CYCLE, ...ofCountry }),
  })
  void loadMobileSettings({ force: true })
}

/** The restart that goes with a Canadian cycle by law, as the settings number it. */
export const restartOfCanadian = (cycle: number) => (canadianCycleType(cycle) === 2 ? HOURS_72 : HOURS_36)
