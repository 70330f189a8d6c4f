import { addTexts } from '../../i18n/text.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { routeData } from '../../records/route/routeData.ts'

export const text = addTexts({
  'editor.title': 'Log',
  'editor.more': 'More',
  'editor.role': 'Role',
  'editor.loadingDay': 'Loading the log . . .',
  'editor.previousDay': 'Previous day',
  'editor.nextDay': 'Next day',
  'editor.chooseDay': 'Choose another day',
  'editor.pastDay': 'PAST DAY EDIT MODE',
  'editor.notSent': 'The log of this day could not be loaded. Your carrier may have none.',
  'editor.noTruck': 'No Asset',
  'editor.unconfirmed': 'Unconfirmed',
  'editor.safeMode': 'Safe Mode',
  'editor.holdGraph': 'Hold a finger on the graph to edit that time.',
  'editor.noDuties': 'No duty is recorded on this day.',
  'editor.loadingDuties': 'Loading . . .',
  'editor.usRules': 'US rules',
  'editor.canadianRules': 'Canadian rules',
  'editor.resolve': 'Resolve',
  'editor.defects': 'Defects: {0}',
  'editor.missingNote': 'Missing Note',
  'editor.stopTracking': 'Stop Log Tracking',
  'editor.startTracking': 'Start Log Tracking',
  'editor.trackingStops': 'Your working day ends. Driving is still recorded, and your log stays as it is.',
  'editor.trackingStarts': 'Your phone notes your way and your stops again.',

  'editor.inspection.6': 'Pre-Trip Inspection',
  'editor.inspection.7': 'Post-Trip Inspection',
  'editor.inspection.8': 'Pre-Trip Trailer Inspection',
  'editor.inspection.9': 'Post-Trip Trailer Inspection',
  'editor.inspection.101': 'Pre-Trip Inspection',
  'editor.inspection.102': 'Post-Trip Inspection',
})

const MOVES = { [NO_MOVE]: 'Normal', [IN_YARD_MOVE]: 'Yard', [IN_PERSONAL_CONVEYANCE]: 'Personal' }
export const moveName = (move: MoveType) => text(MOVES[move])
export const roleName = () => text(routeData.coDriverNotDriving ? 'Non-Driver' : 'Driver')
