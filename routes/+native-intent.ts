/**
 * Where a link from outside leads. One that names something twice would give its screen a list in place of a word, and a new
 * one at each drawing: the first counts, and all else stays to the letter.
 */
export function redirectSystemPath({ path }: { path: string }) {
  const [, screen, asked = ''] = /^([^?#]*\?)([^#]*)/.exec(path) ?? [];
  if (!screen) return path;
  const named = new Set<string>();
  const once = asked.split('&').filter((part) => {
    const [name] = new URLSearchParams(part).keys();
    return name === undefined || (!named.has(name) && named.add(name));
  });
  return screen + once.join('&') + path.slice(screen.length + asked.length);
}

// On a phone the router asks this of each link, but not of the address at which a browser opens the app.
if (process.env.EXPO_OS === 'web')
  window.history.replaceState(window.history.state, '', redirectSystemPath({ path: window.location.href }));
