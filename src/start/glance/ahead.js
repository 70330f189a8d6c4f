// What a signed-in driver sees first: the picture of his home page that the last run has left for this minute. It waits for
// none of the app's code. The numbers in it go on with the clock.
const MINUTE = 60_000

const app = document.querySelector('script[type=module]')
// Until the phone has kept the app, the network can end before its first file. Nobody else could tell the driver.
app.addEventListener('error', tellFailure)

const {
  styles,
  until: end = Number.POSITIVE_INFINITY,
  pictures = [],
} = JSON.parse(localStorage.getItem('glance')) ?? {}
const now = Date.now()
const picture = pictures.find(({ from, until }) => from <= now && now < until)

function show({ html, since, isNight }) {
  if (isNight) document.documentElement.dataset.light = 'night'
  const sight = document.createElement('div')
  sight.id = 'first-sight'
  sight.innerHTML = `<style>${styles}</style>${html}`
  count(sight, since)
  document.body.append(sight)
  const timer = setInterval(() => (sight.isConnected ? count(sight, since) : clearInterval(timer)), 15_000)
}

const NO_PICTURE = `<main class="page-content">
  <p class="wait" data-failed="The app did not load. Check your internet connection and try again."></p>
</main>
<footer class="page-action"><button type="button" class="button large block" data-again="Try again"></button></footer>`

function tellFailure() {
  if (!document.querySelector('#first-sight')) document.querySelector('#app').innerHTML = NO_PICTURE
  const [message, button] = ['.wait', '[data-again]'].map((part) => document.querySelector(part))
  message.textContent = message.dataset.failed
  button.textContent = button.dataset.again
  button.disabled = false
  button.onclick = () => location.reload()
}

function count(sight, since) {
  const now = Date.now()
  sight.querySelector('.elapsed > b').textContent = duration(now - since)
  for (const element of sight.querySelectorAll('[data-ends]')) {
    const { ends, full } = element.dataset
    const left = Math.max(0, ends - Math.floor(now / MINUTE) * MINUTE)
    if (full) element.setAttribute('transform', `rotate(${180 * (left / full - 1)})`)
    else element.textContent = duration(left)
  }
}

function duration(ms) {
  const minutes = Math.floor(ms / MINUTE)
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
}

// Of the version before this one, it may look a little otherwise. If it lacks a part, the driver waits without it.
if (picture && now < end && !location.search) show(picture)
