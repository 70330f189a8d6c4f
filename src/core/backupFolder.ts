/** The folder in the phone's storage with what must outlive a lost database. Its name is also in that of each folder that was set aside. */
export const BACKUP_FOLDER = 'hosbackupdata'
