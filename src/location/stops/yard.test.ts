import { expect, onTestFinished, test } from 'vitest'
import { YARD } from '../../records/route/jobList.ts'
import { clock, dayOf, stop } from './testing/road.ts'
import { noticeYard, yardNoticed } from './yard.ts'

test.each([
  { when: 'he is there', yard: '7:00', mill: '', notices: ['in yard'] },
  { when: 'he is there, and was at the mill before', yard: '8:00', mill: '7:00-7:30', notices: ['in yard'] },
  { when: 'he has left it', yard: '7:00-7:30', mill: '', notices: ['left yard'] },
  { when: 'he drives there at full speed', yard: '7:00', mill: '', speed: 10, notices: ['left yard'] },
  { when: 'he is at the mill since', yard: '7:00-7:30', mill: '8:00', notices: [] },
  { when: 'he has left the mill since', yard: '7:00-7:30', mill: '8:00-8:30', notices: [] },
  { when: 'he only was at the mill', yard: '', mill: '8:00-8:30', notices: [] },
])('of the yard, $notices is told when $when', ({ yard, mill, speed, notices }) => {
  const at = (name: string, times: string, JobLocationBased: 0 | 2) => {
    const [ItemArrive = 0, ItemDepart = 0] = times.split('-').filter(Boolean).map(clock)
    return stop(name, 10, { JobLocationBased, ItemArrive, ItemDepart })
  }
  const heard: string[] = []
  onTestFinished(yardNoticed.on((where) => heard.push(where)))
  noticeYard(dayOf([at('Yard', yard, YARD), at('Mill', mill, 0)]), speed)
  expect(heard).toEqual(notices)
})
