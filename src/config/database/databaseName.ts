/** The name has a file of its own, as the app's first lines need it before anything else is loaded. */
export const DATABASE = 'kavrindb'
