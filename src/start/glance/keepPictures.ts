import { h, render } from 'vue'
import { keepForStart } from '../signedIn.ts'
import type { Step } from './glance.ts'
import HomeGlance from './HomeGlance.vue'

let last: { steps: Step[]; room: string; drawn: ReturnType<typeof picturesOf> } | undefined

/** Stores the pictures for the next start. `ahead.js` shows them before any other code of the app is there. */
export function keepPictures(steps: Step[] | undefined, until?: number): void {
  const room = `${document.querySelector<HTMLElement>('.pages .states')?.offsetHeight ?? 0}px`
  if (steps && (steps !== last?.steps || room !== last.room))
    last = { steps, room, drawn: picturesOf(steps, room) }
  keepForStart('glance', steps && JSON.stringify({ ...last?.drawn, until }))
}

function picturesOf(steps: Step[], roomForStates: string) {
  const paper = document.createElement('div')
  const pictures = steps.map((sight) => {
    // The `key` makes it a new page. Drawn over the last one, it would still show that one's duty and hours.
    render(h(HomeGlance, { key: sight.from, sight, roomForStates }), paper)
    // The title takes the size that it has on the screen now.
    const [header, shown] = [paper, document].map((place) => place.querySelector<HTMLElement>('.page-header'))
    if (header && shown) header.dataset.yields = shown.dataset.yields
    const { from, until, since, isNight } = sight
    return { from, until, since, isNight, html: paper.innerHTML }
  })
  render(null, paper)
  const styles = stylesOf(pictures.map(({ html }) => html).join(''))
  return { styles, pictures }
}

/** The styles of the components in the picture. The general ones are in the page already. */
function stylesOf(html: string): string {
  const components = [...new Set(html.match(/data-v-\w+/g))]
  const isNeeded = (text: string) => components.some((component) => text.includes(component))
  return [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .filter((rule) => isNeeded(rule instanceof CSSStyleRule ? rule.selectorText : rule.cssText))
    .map(({ cssText }) => cssText)
    .join('')
}
