import { reactive } from 'vue'
import type { Line } from '../../../phone/line.ts'
import { accessory, says } from './accessory.ts'
import { textOf } from './protocol.ts'

const USER = 'u3860495'
const ADMIN = 'a5092831'
const MENU = '\r\nDose=1\r\nSetup=2\r\nStatus=3\r\n'
const ADMIN_MENU = '\r\nTank=2\r\nadmin:'

type Step = 'asleep' | 'password' | 'menu' | 'setup' | 'admin' | 'tank' | 'offer' | 'date' | 'fuel' | 'dosing'

/** A tank of fuel additive. It prints prompts, and doses the amount that is typed after its password. */
export function additiveDoser() {
  const state = reactive({
    /** The doses that it has begun, as "amount,unit", in order. */
    begun: [] as string[],
    completed: 0,
    /** The last dose broke off. */
    isInterrupted: false,
    percentLeft: 45,
    setUp: '',
    tank: '',
    /** How long a dose takes. */
    doseMs: 20_000,
    /** The tank hears, but says nothing. */
    isMute: false,
    /** Every character that was ever typed. */
    heard: '',
  })
  let open: Line | undefined

  function talk(line: Line) {
    let step: Step = 'asleep'
    let typed = ''
    let pause: ReturnType<typeof setTimeout> | undefined
    open = line

    const say = (text: string) => {
      if (!state.isMute && line.isOpen()) says(line, text)
    }
    function goTo(next: Step, text: string): void {
      step = next
      typed = ''
      say(text)
    }

    function dose(order: string): void {
      state.begun.push(order)
      state.isInterrupted = true
      goTo('dosing', 'Dosing 0%\r\n')
      const begunAt = Date.now()
      const report = setInterval(() => {
        if (step !== 'dosing' || !line.isOpen()) return clearInterval(report)
        const percent = Math.floor((100 * (Date.now() - begunAt)) / state.doseMs)
        if (percent < 100) return say(`Dosing ${percent}%\r\n`)
        clearInterval(report)
        state.isInterrupted = false
        state.completed++
        state.percentLeft--
        goTo('asleep', 'Complete\r\n')
      }, 1000)
    }

    const chosen: Partial<Record<string, () => void>> = {
      1() {
        say(`T= 72F Level=${state.percentLeft}% Will Treat 120KL\r\n`)
        if (state.isInterrupted) goTo('offer', 'Complete Dosing? Y/N')
        else goTo('date', 'Enter month,day,year')
      },
      2: () => goTo('setup', 'Enter units,ratio,ounces:'),
      3() {
        const left = String(state.percentLeft).padStart(3, '0')
        say(`Status=${state.isInterrupted ? 0 : 1},080,${left},1,0120,3\r\n`)
      },
    }

    /** What happens with each character typed at a prompt. The tank acts once the answer is whole. */
    const steps: Record<Step, () => void> = {
      asleep: () => undefined,
      dosing: () => undefined,
      password() {
        if (typed.length < 8) return
        if (typed === USER) goTo('menu', MENU)
        else if (typed === ADMIN) goTo('admin', ADMIN_MENU)
        else goTo('asleep', '\r\nIncorrect\r\n')
      },
      menu: () => chosen[typed.at(-1)!]?.(),
      admin: () => typed.endsWith('2') && goTo('tank', 'Enter Tank size:'),
      setup() {
        if (!typed.endsWith('\r')) return
        state.setUp = typed.trim()
        goTo('menu', `Added${MENU}`)
      },
      tank() {
        if (!typed.endsWith('\r')) return
        state.tank = typed.trim()
        goTo('admin', ADMIN_MENU)
      },
      offer() {
        if (typed.endsWith('N')) state.isInterrupted = false
        if (/[YN]$/.test(typed)) goTo('date', 'Enter month,day,year')
      },
      date: () => /^\d\d-\d\d-\d{4} \d\d:\d\d$/.test(typed) && goTo('fuel', 'Enter Fuel amount,units:'),
      fuel() {
        // This answer has no line end: it counts as whole when nothing follows for a moment.
        clearTimeout(pause)
        pause = setTimeout(() => /^\d+,\d$/.test(typed) && dose(typed), 300)
      },
    }

    return (bytes: Uint8Array) => {
      for (const character of textOf(bytes)) {
        state.heard += character
        typed += character
        if (character === '/') goTo('password', '\r\nEnter Password:')
        else if (/AT(MRC|SPIO,8,1,[01])\r$/.test(typed)) goTo('asleep', 'OK\r\n')
        else steps[step]()
      }
    }
  }

  return {
    state,
    breaksOff: () => open?.hangUp(),
    says: (text: string) => open?.say(text),
    ...accessory({ address: '20:16:04:11:83:59', name: 'QUOR 1000', paired: true, farEnd: talk }),
  }
}
