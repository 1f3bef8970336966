/** A browser has its screen reader say what comes into such a place, which has to be there before. */
const place = document.createElement('div');
place.setAttribute('aria-live', 'polite');
place.style.whiteSpace = 'pre-line';

// Nobody sees it, and no search of the page finds its words a second time.
const host = document.createElement('div');
host.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';
host.attachShadow({ mode: 'closed' }).append(place);
document.body.append(host);

export async function announce(words: string) {
  const line = document.createElement('p');
  line.textContent = words;
  place.append(line);
  setTimeout(() => line.remove(), 5000); // else it would be read once more at the page's end
}
