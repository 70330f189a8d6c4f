import { h, render } from 'vue'
import { keepForStart } from '../signedIn.ts'
import type { Step } from './glance.ts'
import HomeGlance from './HomeGlance.vue'

let last: { steps: Step[]; room: string; drawn: ReturnType<typeof picturesOf> } | undefined

/** `ahead.js` shows them, before any other of the app's code is there. */
export function keepPictures(steps: Step[] | undefined, until?: number): void {
  const room = `${document.querySelector<HTMLElement>('.pages .states')?.offsetHeight ?? 0}px`
  if (steps && (steps !== last?.steps || room !== last.room))
    last = { steps, room, drawn: picturesOf(steps, room) }
  keepForStart('glance', steps && JSON.stringify({ ...last?.drawn, until }))
}

function picturesOf(steps: Step[], roomForStates: string) {
  const paper = document.createElement('div')
  const pictures = steps.map((sight) => {
    // Drawn over the last one, it would keep that one's duty and hours until the next task.
    render(h(HomeGlance, { key: sight.from, sight, roomForStates }), paper)
    // The title found its size when it was last on the screen.
    const [header, shown] = [paper, document].map((place) => place.querySelector<HTMLElement>('.page-header'))
    if (header && shown) header.dataset.yields = shown.dataset.yields
    const { from, until, since, isNight } = sight
    return { from, until, since, isNight, html: paper.innerHTML }
  })
  render(null, paper)
  const styles = stylesOf(pictures.map(({ html }) => html).join(''))
  return { styles, pictures }
}

/** The app's general ones stand in the page. */
function stylesOf(html: string): string {
  const components = [...new Set(html.match(/data-v-\w+/g))]
  const isNeeded = (text: string) => components.some((component) => text.includes(component))
  return [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .filter((rule) => isNeeded(rule instanceof CSSStyleRule ? rule.selectorText : rule.cssText))
    .map(({ cssText }) => cssText)
    .join('')
}
