/** A line that tells the driver something, as "2 days wait for your signature". A tap on it calls `tap`, if it has one. */
export type Line = { text: string; tone: 'warning' | 'news' | 'good'; tap?: () => unknown }

/** A rule for one line: its text in a given state. Where `text` returns nothing, the line isn't shown. */
export type LineOf<State = void> = {
  text(state: State): string | false | 0
  tone?: Line['tone'] | ((state: State) => Line['tone'])
  tap?: Line['tap']
}

export const linesNow = <State>(table: LineOf<State>[], state: State): Line[] =>
  table.flatMap(({ text, tone = 'news', tap }) => {
    const shown = text(state)
    return shown ? [{ text: shown, tone: typeof tone === 'string' ? tone : tone(state), tap }] : []
  })
