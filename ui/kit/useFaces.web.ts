import { useEffect, useState } from 'react';
import monoLatinExt from '@/assets/faces/jetbrains-mono-latin-ext.woff2';
import monoLatin from '@/assets/faces/jetbrains-mono-latin.woff2';
import sansLatinExt from '@/assets/faces/manrope-latin-ext.woff2';
import sansLatin from '@/assets/faces/manrope-latin.woff2';
import sansSigns from '@/assets/faces/manrope-signs.woff2';
import { useAfter } from './useAfter';

// A browser reads a form that takes a fifth of the phones' files. One file holds all weights of a family, and what few
// texts need is apart: a browser fetches a file when it first draws one of its letters.
const LATIN = 'U+0-FF, U+131, U+152-153, U+2013-2044, U+20AC, U+2122, U+2191, U+2193, U+2212';
const LATIN_EXT = 'U+100-130, U+132-151, U+154-2FF, U+1E00-1EFF';
const SIGNS = 'U+2070-208E, U+2190, U+2192, U+221A, U+2248-2265';

const SANS = { [sansLatin]: LATIN, [sansLatinExt]: LATIN_EXT, [sansSigns]: SIGNS };
const MONO = { [monoLatin]: LATIN, [monoLatinExt]: LATIN_EXT };
const FACES = {
  Manrope_500Medium: SANS,
  Manrope_600SemiBold: SANS,
  Manrope_700Bold: SANS,
  Manrope_800ExtraBold: SANS,
  JetBrainsMono_500Medium: MONO,
  JetBrainsMono_700Bold: MONO,
};

for (const [name, files] of Object.entries(FACES))
  for (const [file, unicodeRange] of Object.entries(files))
    document.fonts.add(new FontFace(name, `url(${file})`, { weight: name.replace(/\D/g, ''), unicodeRange }));

/** Whether the app can be drawn: the face of most texts is there, or it failed or takes too long and the browser's own must do. */
export function useFaces() {
  const [settled, setSettled] = useState(() => document.fonts.check('1em Manrope_500Medium'));
  const late = useAfter(4000);
  useEffect(() => {
    const settle = () => setSettled(true);
    document.fonts.load('1em Manrope_500Medium').then(settle, settle);
  }, []);
  return settled || late;
}
