// Short histories of what a driver adds to his log on one phone or another, and takes back.
import { hold } from './hold.ts'

hold([
  // What he has taken back stays so.
  'his phone sleeps until 9:00; on duty; his phone sleeps until 11:00; off duty; his phone sleeps until 7:00 next day; adds a yard move yesterday at 9:30-10:30; has a network; 3 minutes; his office notes something yesterday at 0:05; adds plain work yesterday at 9:30-10:30; his phone sleeps until 7:30',
  'his phone sleeps until 9:00; on duty; his phone sleeps until 11:00; off duty; his phone sleeps until 7:00 next day; adds a yard move yesterday at 9:30-10:30; has a network; 3 minutes; signs in on his other phone; adds plain work yesterday at 9:30-10:30; has a network; 3 minutes; signs in on his phone',

  // So does what he corrects in the midst of a duty of the office's, which the carrier tells once more.
  'his phone sleeps until 7:00 next day; has a network; 3 minutes; his office makes sleeper of yesterday 0:05; signs in on his other phone; enters on duty for yesterday 9:30-10:30',

  // What he has added on a phone that has another home terminal's days now.
  'his phone sleeps until 9:00; on duty; his phone sleeps until 11:00; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; adds waiting time yesterday at 9:30-10:30; signs in on his other phone; his phone sleeps until 7:30; signs in on his phone in Eastern time; his phone sleeps until 8:00; signs in anew',

  // Another home terminal's midnight cuts the rest at which his note stands.
  'his phone sleeps until 8:49; adds a note today at 0:05; his phone sleeps until 17:23; signs in on his other phone in Eastern time; his phone sleeps until 8:34 next day; signs in on his tablet',
  'signs out; signs in in Eastern time; his phone sleeps until 8:00; off duty; his phone sleeps until 8:00 in 2 days; his office notes something yesterday at 0:05; has a network; 3 minutes; off duty; his phone sleeps until 10:00; off duty; has a network; 2 minutes; signs out; signs in on his other phone',

  // An odometer says nothing of the duty at which it stands, which the next phone has only assumed.
  'his phone sleeps until 9:00; on duty; has a network; 3 minutes; has no network; his phone sleeps until 17:00; signs in on his other phone; adds the odometer today at 9:10; has a network; 3 minutes; signs in on his phone',

  // A row that midnight has cut off has an odometer of its own.
  'his phone sleeps until 16:58; enters sleeper for today 14:13-15:00; his phone sleeps until 20:47; his phone sleeps until 0:39 next day; adds the odometer yesterday at 22:27',

  // What he adds to a day in the midst of a long rest.
  'his phone sleeps until 14:00; off duty; his phone sleeps until 5:00 in 2 days; off duty; his phone sleeps until 22:28 next day; adds the odometer yesterday at 9:05; signs in on his other phone',

  // What he adds on two phones to the same duty.
  'his phone sleeps until 9:00; on duty; his phone sleeps until 11:00; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; adds 16 hours yesterday at 9:05; signs in on his other phone; adds waiting time yesterday at 9:30-10:30; has a network; 3 minutes; signs in on his phone',

  // The office makes another duty of it before it has heard that.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 10:00; has a network; 3 minutes; has no network; adds the odometer today at 7:10; his office makes sleeper of today 7:05; has a network; 3 minutes',
  'his phone sleeps until 7:00 next day; has a network; 3 minutes; adds 16 hours yesterday at 9:05; his office makes on duty of yesterday 0:05; his phone sleeps until 9:00',

  // The first start after an update from a version that kept no copy of what phone and carrier had agreed on.
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; his phone has never kept what they agreed on; his office notes something yesterday at 0:05; adds waiting time yesterday at 9:30-10:30; his phone sleeps until 7:30',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; his phone has never kept what they agreed on; has no network; adds waiting time yesterday at 9:30-10:30; signs in on his other phone; his phone sleeps until 7:30; signs in on his phone',

  // The office's note stands at the place that he corrects.
  'on duty; his phone sleeps until 21:00; drives to the mill; drives to the yard; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; his office notes something yesterday at 0:05; adds another place yesterday at 9:00-11:00; his phone sleeps until 7:30',

  // What he adds to a duty that the carrier has heard.
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; his office notes something yesterday at 0:05; adds waiting time yesterday at 9:30-10:30; his phone sleeps until 7:30',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; his office notes something yesterday at 0:05; adds 16 hours yesterday at 9:05; his phone sleeps until 7:30',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; his office notes something yesterday at 0:05; adds the odometer yesterday at 9:30; his phone sleeps until 7:30',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; his office notes something yesterday at 0:05; adds why he drove so long yesterday at 21:01; his phone sleeps until 7:30',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; adds waiting time yesterday at 9:30-10:30; signs in on his other phone',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; adds 16 hours yesterday at 9:05; signs in on his other phone',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; adds the odometer yesterday at 9:30; signs in on his other phone',
  'on duty; his phone sleeps until 21:00; drives to the mill; on duty; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; adds why he drove so long yesterday at 21:01; signs in on his other phone',
])
