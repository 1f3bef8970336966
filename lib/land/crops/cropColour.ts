/** The first row with a word of the crop's name gives its colour. */
const COLOURS: readonly [RegExp, string][] = [
  [/winter wheat/, '#FFD54F'],
  [/wheat/, '#FFE082'],
  [/winter barley/, '#FFF176'],
  [/barley/, '#FFF59D'],
  [/oat/, '#D7CCC8'],
  [/\brape|osr|canola/, '#DCE775'],
  [/bean/, '#A1887F'],
  [/peas?\b/, '#9CCC65'],
  [/maize|corn/, '#FFCC80'],
  [/potato/, '#F48FB1'],
  [/sugar beet/, '#CE93D8'],
  [/beet/, '#BA68C8'],
  [/herbal/, '#4DB6AC'],
  [/grass|\bleys?\b|pasture/, '#AED581'],
  [/wholecrop/, '#E6EE9C'],
  [/turnip|kale|brassica|swede/, '#9575CD'],
  [/fallow|cover/, '#B0BEC5'],
];

/** For the others: a name has the same one on every phone. */
const SPARE = ['#80DEEA', '#90CAF9', '#FFAB91', '#C5E1A5', '#B39DDB', '#F8BBD0'] as const;

export function cropColour(crop: string) {
  const name = crop.toLowerCase();
  const hash = [...name].reduce((sum, letter) => (31 * sum + letter.charCodeAt(0)) % 2 ** 32, 0);
  return COLOURS.find(([words]) => words.test(name))?.[1] ?? SPARE[hash % SPARE.length]!;
}
