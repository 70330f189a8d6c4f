// Whoever is signed in sees his duty first. Its files are on their way before the app's first one has run, which knows
// nothing of them: the build names them in the page.
if (localStorage.getItem('signed in'))
  for (const link of document.querySelectorAll('link[data-signed-in]')) link.rel = link.dataset.signedIn
