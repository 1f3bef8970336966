import { useRef, useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import { boxAround } from '@/lib/land/lookUps/fieldRings';
import { latestFromSpace, type SpaceKind, type SpacePicture } from '@/lib/land/lookUps/space';
import type { Land } from '@/lib/land/map/mapRecords';

export type SpaceView = 'map' | SpaceKind;

/** The satellite pictures that the map can lie under. One that comes after another view was chosen is for nobody. */
export function useSpace(land?: Land) {
  const [view, setView] = useState<SpaceView>('map');
  const [picture, setPicture] = useState<(SpacePicture & { kind: SpaceKind }) | null>(null);
  const [finding, setFinding] = useState(false);
  const runs = useRef(0);

  const show = async (next: SpaceView) => {
    const run = ++runs.current;
    const box = next !== 'map' && land ? boxAround([...land.fields, ...land.buildings]) : null;
    setView(next);
    setFinding(box !== null);
    if (next === 'map') return setPicture(null);
    if (!box) return tell('Add your fields first', 'The picture is taken round your fields.');
    const found = await latestFromSpace(box, next).catch(() => null);
    if (run !== runs.current) return;
    setFinding(false);
    setPicture(found && { ...found, kind: next });
    if (found) return;
    setView('map');
    await tell('No clear picture yet', 'No signal, or cloud over the farm on every pass lately. Try again later.');
  };
  return { view, picture, finding, show };
}
export type Space = ReturnType<typeof useSpace>;
