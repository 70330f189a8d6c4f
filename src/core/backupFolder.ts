/** The folder in the phone's storage with what must outlive a lost database. One that was set aside is named `hosbackupdata3`. */
export const BACKUP_FOLDER = 'hosbackupdata'
