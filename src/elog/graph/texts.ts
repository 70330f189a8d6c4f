import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'graph.total': 'Total',
  'graph.violation': 'Violation',
  'graph.border': 'Border crossing',
  'graph.canada': 'In Canada',
  'graph.northOf60': 'North of 60° N',
  'graph.agriculture': 'Agriculture exemption',
  'graph.waiting': 'Waiting time',
  'graph.restBreak': 'Rest break on duty',
  'graph.shortHaul': 'Short-haul exemption',
})
