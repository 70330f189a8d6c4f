/** Ends what was begun: a subscription, a watch, a tone. Calling it twice does no harm. */
export type Stop = () => void
