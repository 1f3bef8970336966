/** The herd's own number on every tag; a made-up one. */
const HERD_MARK = 349217;
const FLOCK_MARK = 108442;

/** A cattle tag: UK, the herd's number, a check digit and the animal's own number. */
export function tagOf(herd: number, animal: number) {
  const check = ((herd * 100_000 + animal) % 7) + 1;
  return `UK${herd}${check}${String(animal).padStart(5, '0')}`;
}

export const ourTag = (animal: number) => tagOf(HERD_MARK, animal);
export const sheepTag = (animal: number) => `UK0${FLOCK_MARK}${String(animal).padStart(5, '0')}`;
