import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'firmware.title': 'Update Firmware',
  'firmware.serial': 'Serial Number',
  'firmware.current': 'Current Firmware',
  'firmware.target': 'Target Firmware',
  'firmware.updating': 'Updating Plugin {0}% Complete',
  'firmware.update': 'Update now',
  'firmware.stay': 'Keep the truck parked and the engine device plugged in until the update is complete.',
  'firmware.notForIt': 'This engine device takes no new firmware this way.',
  'firmware.otherTruck': 'This engine device is not in your truck.',
  'firmware.notOnWifi': "The phone is not on the engine device's Wi-Fi.",
  'firmware.noImage':
    'The new firmware is missing on this phone, or damaged. The engine device was not changed.',
  'firmware.notReady': 'The engine device is not ready for new firmware. It was not changed.',
  'firmware.noAnswer': 'The engine device has not confirmed the update.',
  'firmware.refused': 'The engine device has refused the new firmware, and keeps its own.',
  'firmware.brokenOff': 'The connection to the engine device broke off. Stay near it and try again.',
})
