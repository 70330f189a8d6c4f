/** A file of its own: the app's first lines need it before all else. */
export const DATABASE = 'kavrindb'
