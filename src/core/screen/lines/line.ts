/** One line of what the driver is told. Those with a `tap` lead on to what they are about. */
export type Line = { text: string; tone: 'warning' | 'news' | 'good'; tap?: () => unknown }

/** A row of a table of lines: what it says now, or nothing. */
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
