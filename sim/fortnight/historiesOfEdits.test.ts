// Short histories of a driver who corrects his log, takes that back, and agrees with his office or doesn't.
import { hold } from './hold.ts'

const NEXT_DAY =
  'on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes'

hold([
  `${NEXT_DAY}; enters on duty for yesterday 9:30-11:00; adds a note yesterday at 7:00; enters sleeper for yesterday 12:30-13:00; 3 minutes; takes back what he has corrected yesterday; 3 minutes; takes back what he has corrected yesterday`,
  `${NEXT_DAY}; enters sleeper for yesterday 9:30-11:00; has no network; enters on duty for yesterday 10:30-12:00; has a network; 1 minutes; his office asks him to correct yesterday, and he agrees; takes back what he has corrected yesterday`,
  `${NEXT_DAY}; adds deferred hours yesterday at 0:00; his office corrects yesterday; his office asks him to correct yesterday, and he refuses`,
  `${NEXT_DAY}; signs in on his other phone; enters on duty for yesterday 10:30-12:00; 2 minutes; takes back what he has corrected yesterday; 3 minutes; signs in on his phone`,
  // The carrier had heard nothing yet of the time in which he says that he rested.
  'on duty; 24 minutes; has rested for 3 minutes until 4 minutes ago; 20 minutes; off duty; his phone sleeps until 7:00 next day; takes back what he has corrected yesterday',
  // No phone of his ran on that day.
  'off duty; signs out; 7:00 in 2 days; signs in on his other phone; 2 minutes; enters on duty for yesterday 9:30-11:00; 1 minutes; takes back what he has corrected yesterday',
  // Amid a yard move, the office makes work of that rest.
  'is sent to the mill, the yard; on duty; 24 minutes; has rested for 3 minutes until 4 minutes ago; 20 minutes; off duty; his phone sleeps until 7:00 next day; has no network; enters on duty for yesterday 14:00-15:00; has a network; 1 minutes; his office asks him to correct yesterday, and he agrees',

  // The second one, too, is where he has been since.
  'drives to the mill; off duty; takes a taxi to the hotel; his phone sleeps until 7:00 next day; enters sleeper for yesterday 9:30-10:00; enters on duty for yesterday 14:00-15:00',
  'drives to the mill; off duty; in 3 minutes the app dies; takes a taxi to the hotel; 7:00 next day; looks at the phone; enters on duty for yesterday 9:30-10:00; 5 minutes',

  // On a full phone, or one that ends the app, a correction is whole or missing.
  `${NEXT_DAY}; enters sleeper for yesterday 9:30-11:00, and 5 writes fail; enters sleeper for yesterday 10:30-12:00, and the app dies with write 1, which is stored; enters on duty for yesterday 11:30-13:00, and the app dies with write 2, which is lost`,

  // What he has signed stands until he takes his signature back.
  `${NEXT_DAY}; certifies yesterday; his office asks him to correct yesterday, and he agrees; enters sleeper for yesterday 9:30-11:00; takes back his signature of yesterday; enters sleeper for yesterday 9:30-11:00`,
])
