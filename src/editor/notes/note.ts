import { reactive } from 'vue'
import { getCurrentCountry, isCanadian } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { cleanReason, losesLetters } from '../../core/text/texts.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import { isViolationRow } from '../../elog/rows/dayRows.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { isSpecialExemptionEnabled } from '../../elog/specialExemption.ts'
import { breachOfFinding, breachOfRow } from '../../hos/violationRows.ts'
import { getViolations } from '../../hos/violations.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { agricultureReason } from '../exemptions/agriculture.ts'
import { setSpecialExempt } from '../moves/specialExempt.ts'
import { rewrittenNote, shownNote, storedNote } from './noteTexts.ts'

/** In Canada. */
const SHORTEST = 4

export type NoteRefusal = 'too short' | 'other letters'
export type Note = ReturnType<typeof openNote>

const isUnderCanadianRules = () => getCurrentCountry() === CANADIAN_RULES
const isViolation = (entry: LogItem | Violation): entry is Violation => 'desc' in entry

/** The note of a duty or a violation of the shown day, while the driver writes it. */
export function openNote(shown: LogItem | Violation) {
  // The day's lists are made anew while he types.
  const entry = { ...shown }
  const day = eLogData.currentLogDate
  const isLocked = eLogData.logIsSigned
  const draft = reactive({
    reason: isViolation(entry) ? cleanReason(entry.reason.trim()) : shownNote(entry, isUnderCanadianRules()),
    isUnderAgriculture: !isViolation(entry) && entry.manualExemption === 'M',
    isBusy: false,
  })

  const isRow = isViolation(entry)
    ? (row: ElogRow) =>
        isViolationRow(row) &&
        row.starttime === entry.startViolation &&
        // The text of one that goes on counts its hours.
        (row.violation === entry.desc || breachOfRow(row) === breachOfFinding(entry))
    : (row: ElogRow) => row.status === entry.status && row.starttime === entry.startTime

  let stored = draft.reason

  /** False when the entry is gone, or can't be changed: the driver knows why. */
  async function store(change: (row: ElogRow) => ElogRow): Promise<boolean> {
    // The panel closes over it: what the phone can't store yet is tried again.
    const plan = (rows: ElogRow[]) => ({ ...NO_CHANGE, updates: rows.filter(isRow).map(change) })
    const outcome = await changeDay(day, plan)
    if (outcome === 'unchanged')
      await showMessage('This entry has changed meanwhile. Your note is not stored.', 'NOTES', 'Ok')
    else await tellUnstored(outcome, 'note')
    return outcome === 'changed'
  }

  async function saveReason(): Promise<'done' | NoteRefusal> {
    // Who only looks rewrites nothing: a note from elsewhere may have letters that the driver's don't.
    if (isLocked || draft.reason === stored) return 'done'
    // What is left of it would take the place of what he wrote before.
    if (losesLetters(draft.reason)) return 'other letters'
    const text = cleanReason(draft.reason).trim()
    if (isCanadian() && draft.reason !== '' && text.length < SHORTEST) return 'too short'

    const withNote = (row: ElogRow) =>
      isViolation(entry)
        ? { ...row, reason: rewrittenNote(row.reason, text) }
        : { ...row, ...storedNote(row, text, isUnderCanadianRules()) }
    // Some rules are told by a note.
    if (await store(withNote)) void getViolations(day, { force: true })
    return 'done'
  }

  /** Puts the duty under the agriculture exemption, or takes it out. */
  async function setExempt(on: boolean): Promise<void> {
    const reason = cleanReason(on ? agricultureReason(draft.reason) : driversText(draft.reason))
    const manAgExempt = on ? 'M' : ''
    const claim = (row: ElogRow) => ({
      ...row,
      reason,
      authority: setAuthority(row.authority, { manAgExempt }),
    })
    if (!(await store(claim))) return
    Object.assign(draft, { reason, isUnderAgriculture: on })
    stored = reason
    await getViolations(day, { force: true })
    void getUnassignedDrivingFromLocal()
  }

  async function setSpecial(on: boolean): Promise<void> {
    if (isViolation(entry)) return
    const reason = await setSpecialExempt({ startTime: entry.startTime, reason: draft.reason }, on)
    if (reason !== draft.reason) stored = draft.reason = reason
  }

  const { specialExemptionDesc } = specialExemption
  const exemptions = [
    {
      name: 'Agriculture Exemption',
      isOffered: build.agriculture === 1,
      isOn: () => draft.isUnderAgriculture,
      set: setExempt,
    },
    {
      name: specialExemptionDesc,
      isOffered: isSpecialExemptionEnabled(),
      isOn: () => draft.reason.includes(specialExemptionDesc),
      set: setSpecial,
    },
  ].filter(({ isOffered }) => isOffered && !isLocked && !isViolation(entry))

  async function choose({ set }: (typeof exemptions)[number], on: boolean): Promise<void> {
    draft.isBusy = true
    try {
      await set(on)
    } finally {
      draft.isBusy = false
    }
  }

  return { entry, day, draft, isLocked, exemptions, choose, saveReason }
}
