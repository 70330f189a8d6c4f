import { reactive } from 'vue'
import { getCurrentCountry, isCanadian } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { cleanReason, losesLetters } from '../../core/text/texts.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { isSpecialExemptionEnabled } from '../../elog/specialExemption.ts'
import { breachOfFinding, breachOfRow } from '../../hos/violationRows.ts'
import { getViolations } from '../../hos/violations.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import { CLAIMED_BY_HAND, type ElogRow } from '../../records/log/elogRow.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { agricultureReason } from '../exemptions/agriculture.ts'
import { setSpecialExempt } from '../moves/specialExempt.ts'
import { rewrittenNote, shownNote, storedNote } from './noteTexts.ts'

/** Canada demands notes of at least this length. */
const SHORTEST = 4

export type NoteRefusal = 'too short' | 'other letters'
export type Note = ReturnType<typeof openNote>

const isUnderCanadianRules = () => getCurrentCountry() === CANADIAN_RULES
const isViolation = (entry: LogItem | Violation): entry is Violation => 'desc' in entry

/** The note of a duty or a violation, while the driver writes it. */
export function openNote(shown: LogItem | Violation) {
  // A copy: the lists of the day are replaced each minute, also while the driver types.
  const entry = { ...shown }
  const day = eLogData.currentLogDate
  const isLocked = eLogData.logIsSigned
  const draft = reactive({
    reason: isViolation(entry) ? cleanReason(entry.reason.trim()) : shownNote(entry, isUnderCanadianRules()),
    isUnderAgriculture: !isViolation(entry) && entry.manualExemption === CLAIMED_BY_HAND,
    isBusy: false,
  })

  const isRow = isViolation(entry)
    ? (row: ElogRow) => breachOfRow(row) === breachOfFinding(entry)
    : (row: ElogRow) => row.status === entry.status && row.starttime === entry.startTime

  let stored = draft.reason

  /** False if the entry is gone or can't be changed: the driver has been told why. */
  async function store(change: (row: ElogRow) => ElogRow): Promise<boolean> {
    // The panel closes without waiting. If the phone can't store the note yet, it tries again.
    const plan = (rows: ElogRow[]) => ({ ...NO_CHANGE, updates: rows.filter(isRow).map(change) })
    const outcome = await changeDay(day, plan)
    if (outcome === 'unchanged')
      await showMessage('This entry has changed meanwhile. Your note is not stored.', 'NOTES', 'Ok')
    else await tellUnstored(outcome, 'note')
    return outcome === 'changed'
  }

  async function saveReason(): Promise<'done' | NoteRefusal> {
    // An unchanged note isn't stored again: one from the office may have letters that storing would remove.
    if (isLocked || draft.reason === stored) return 'done'
    // The log takes Latin letters only. What is left of a text in Punjabi must not replace the old note.
    if (losesLetters(draft.reason)) return 'other letters'
    const text = cleanReason(draft.reason).trim()
    if (isCanadian() && draft.reason !== '' && text.length < SHORTEST) return 'too short'

    const withNote = (row: ElogRow) =>
      isViolation(entry)
        ? { ...row, reason: rewrittenNote(row.reason, text) }
        : { ...row, ...storedNote(row, text, isUnderCanadianRules()) }
    // Some exemptions are claimed by a note, so the hours are computed again.
    if (await store(withNote)) void getViolations(day, { force: true })
    return 'done'
  }

  /** Puts the duty under the agriculture exemption, or takes it out. */
  async function setExempt(on: boolean): Promise<void> {
    const reason = cleanReason(on ? agricultureReason(draft.reason) : driversText(draft.reason))
    const manAgExempt = on ? CLAIMED_BY_HAND : ''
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

  const choose = oneAtATime(draft)(({ set }: (typeof exemptions)[number], on: boolean) => set(on))

  return { entry, day, draft, isLocked, exemptions, choose, saveReason }
}
