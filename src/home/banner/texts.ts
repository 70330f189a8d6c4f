import { addTexts } from '../../i18n/text.ts'

addTexts({ 'banner.ofCarrier': 'From your carrier' })
