// The rules that the driver is choosing. Until he leaves the step, log and home page go by the stored ones.
import {
  chosenCycle,
  chosenRestart,
  isCanadianRuleSet,
  rulesOfProfile,
  usualCycle,
} from '../../../config/facts/ruleChoices.ts'
import { isConfigTrue, type Settings, storeSettings } from '../../../config/settings.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../../core/cycles.ts'
import { record } from '../../../core/record.ts'
import { restartOfCanadian } from '../../../hos/rules/switchCountry.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { type Cycles, WITHOUT_CYCLE } from './cycleChange.ts'
import { EXEMPTIONS, type Exemption } from './exemptions.ts'

export const rulesDraft = record(() => ({
  country: US_RULES as RuleCountry,
  cycles: WITHOUT_CYCLE,
  /** By the settings' numbers. */
  restarts: { [US_RULES]: 0, [CANADIAN_RULES]: 0 },
  claims: {} as Partial<Record<Exemption['setting'], boolean>>,
  /** The first values of a new driver, before the carrier's have come. Empty afterwards. */
  guessed: {} as Settings,
}))

export const storedCycles = (): Cycles => byCountry(chosenCycle)

const byCountry = (choice: (country: RuleCountry) => number) => ({
  [US_RULES]: choice(US_RULES),
  [CANADIAN_RULES]: choice(CANADIAN_RULES),
})

export function takeStoredRules(): void {
  Object.assign(rulesDraft, {
    country: currentRuleCountry(),
    cycles: storedCycles(),
    restarts: byCountry(chosenRestart),
    claims: Object.fromEntries(EXEMPTIONS.map(({ setting }) => [setting, isConfigTrue(setting)])),
  })
  rulesDraft.guessed = isConfigTrue('AWAITS_OWN_SETTINGS') ? settingsOfDraft() : {}
}

/** The carrier's rules have come. They replace the first values, unless the driver has changed any. */
export function takeCarriersRules(): void {
  if (Object.keys(chosenRules()).length === 0) takeStoredRules()
}

/** Each country keeps its own cycle. A driver without one gets the usual cycles of both countries. */
export function changeCountry(country: RuleCountry): void {
  rulesDraft.country = country
  if (rulesDraft.cycles[country] === 0) takeUsualCycles()
  // Phones may have stored "no restart", chosen for the US, as the Canadian choice, too.
  if (country === CANADIAN_RULES && !isCanadianRuleSet())
    rulesDraft.restarts[CANADIAN_RULES] = restartOfCanadian(rulesDraft.cycles[CANADIAN_RULES])
}

function takeUsualCycles(): void {
  const cycles = byCountry(usualCycle)
  if (cycles[US_RULES] && cycles[CANADIAN_RULES]) rulesDraft.cycles = cycles
}

export async function saveRules(): Promise<void> {
  await storeSettings(chosenRules())
  tellProfile()
}

/** What the driver has really chosen: without first values that he left as they were. Those must not replace his carrier's. */
function chosenRules(): Settings {
  const { guessed } = rulesDraft
  const isHisWord = ([key, value]: [string, unknown]) => guessed[key as keyof Settings] !== value
  return Object.fromEntries(Object.entries(settingsOfDraft()).filter(isHisWord))
}

function settingsOfDraft(): Settings {
  const { country, cycles, restarts, claims } = rulesDraft
  return {
    RULE_COUNTRY: country,
    ...cycleSettings(cycles, country),
    RESTART_CYCLE: restarts[country],
    US_RESTART_CYCLE_SELECTION: restarts[US_RULES],
    CANADA_RESTART_CYCLE_SELECTION: restarts[CANADIAN_RULES],
    ...claimSettings(claims),
  }
}

/** Stores the cycles before the step is left. For a driver who gets his first cycle, or gives up having one: that counts at once. */
export async function storeCycles(): Promise<void> {
  await storeSettings(cycleSettings(rulesDraft.cycles, currentRuleCountry()))
  tellProfile()
}

/** Copies the rules into the profile, without the special moves: their own step stores them when the set-up ends. */
function tellProfile(): void {
  const { allowYard, allowPersonal, ...rules } = rulesOfProfile()
  Object.assign(lte, rules)
}

const currentRuleCountry = () => (isCanadianRuleSet() ? CANADIAN_RULES : US_RULES)

/** `CYCLE`, which the carrier gets, is the cycle of the country whose rules apply. */
const cycleSettings = (cycles: Cycles, country: RuleCountry): Settings => ({
  CYCLE: cycles[country],
  US_CYCLE_SELECTION: cycles[US_RULES],
  CANADA_CYCLE_SELECTION: cycles[CANADIAN_RULES],
})

/** Leaves out exemptions that the edition sets itself. */
const claimSettings = (claims: typeof rulesDraft.claims): Settings =>
  Object.fromEntries(
    EXEMPTIONS.filter(({ isOffered }) => isOffered()).map(({ setting }) => [
      setting,
      claims[setting] ? 1 : 0,
    ]),
  )
