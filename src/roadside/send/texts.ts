import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'send.how': 'Send by',
  'send.webServices': 'Web services, to the FMCSA',
  'send.bluetooth': "The officer's Bluetooth connection",
  'send.usb': 'USB drive',
  'send.email': 'Email',
  'send.allDays': 'Today and the {0} days before',
  'send.chosenDays': 'The days that you choose',
  'send.firstDay': 'First day',
  'send.lastDay': 'Last day',
  'send.copy': 'Send a copy to the driver',
  'send.onDrive': 'Your Log is on the USB drive.',
})
