import { useCallback, useEffect, useMemo } from 'react';
import { FOCUS_LISTS, focusIds, type FocusKey } from '@/lib/herd/register/focusLists';
import { finder, fitting, inOrder, isHere, readRegister } from '@/lib/herd/register/register';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK, openAnimal } from '@/ui/herd/herdLook';
import { Empty } from '@/ui/kit/Empty';
import { ListScreen } from '@/ui/kit/ListScreen';
import { trySave } from '@/ui/trySave';
import { useOnReturn, useRecords } from '@/ui/useRecords';
import { AnimalRow } from './AnimalRow';
import { BulkBar } from './BulkBar';
import { NoHerdYet } from './NoHerdYet';
import { RegisterControls } from './RegisterControls';
import { RegisterHead } from './RegisterHead';
import { NOTHING_SET, type ChangeView, type RegisterView } from './registerView';

type Props = {
  focus: FocusKey | '';
  herd?: Herd;
  view: RegisterView;
  change: ChangeView;
  onBack: () => void;
};

/** The register's animals, to open one by one or to mark many at once. A focus list is picked from at once. */
export function RegisterList({ focus, herd, view, change, onBack }: Props) {
  const register = useRecords(readRegister);
  const focused = useOnReturn(focusIds, focus); // what was just marked stays in sight
  // But a list that was read while the farm's first records were coming in grows with them.
  const { coming, reload } = focused;
  useEffect(() => {
    if (coming) void reload();
  }, [register.data, coming, reload]);
  const { text, filters, order, picked } = view;
  const { animals, farmAssured = false, held, agent = false } = register.data ?? {};
  const ids = focused.data;
  const picking = view.picking || (!!focus && focus !== view.endedIn);

  const ordered = useMemo(() => inOrder(animals ?? [], order), [animals, order]);
  const wanted = useMemo(
    () => fitting(ordered, focus ? { herd, ids } : { herd, filters }),
    [ordered, focus, herd, ids, filters],
  );
  // A search goes through the animals already here, and finds also those that have left.
  const search = focus ? '' : text.trim();
  const findAny = useMemo(() => finder(ordered), [ordered]);
  const findWanted = useMemo(() => finder(wanted), [wanted]);
  const found = useMemo(() => findAny(search), [findAny, search]);
  const shown = useMemo(() => (search ? findWanted(search) : wanted.filter(isHere)), [findWanted, wanted, search]);
  const chosen = useMemo(() => (animals ?? []).filter(({ id }) => picked.has(id)), [animals, picked]);

  const stopPicking = { picking: false, picked: NOTHING_SET.picked, endedIn: focus };
  const onPress = useCallback(
    (id: string) => {
      if (!picking) return openAnimal(id);
      change((was) => {
        const now = new Set(was.picked);
        if (!now.delete(id)) now.add(id);
        return { picked: now };
      });
    },
    [picking, change],
  );
  const mark = async (work: (ids: string[]) => Promise<string>) => {
    const saved = await trySave(() => work([...picked]));
    if (!saved) return;
    change(() => ({ ...stopPicking, report: saved.result }));
  };

  const title = focus
    ? FOCUS_LISTS[focus].label + (ids ? ` · ${ids.size}` : '')
    : herd
      ? HERD_LOOK[herd].label
      : (filters.group ?? 'Livestock');
  const loaded = register.loaded && focused.loaded;
  return (
    <ListScreen
      searched
      records={{
        data: loaded ? shown : undefined,
        loaded,
        failed: register.failed || focused.failed,
        coming: register.coming,
        reload: async () => (await Promise.all([register.reload(), focused.reload()])).every(Boolean),
      }}
      empty={
        found.length || search ? (
          <Empty icon="cow">Nothing matches that. Clear the filters to see the herd.</Empty>
        ) : (
          <NoHerdYet agent={agent} />
        )
      }
      title={
        <RegisterHead
          title={title}
          onBack={onBack}
          picking={found.length ? picking : undefined}
          onPicking={(on) => change(() => (on ? { picking: true } : stopPicking))}
        />
      }
      header={
        !focus && (
          <RegisterControls
            view={view}
            change={change}
            picking={picking}
            sheepOnly={herd === 'sheep'}
            found={found}
            here={found.filter(isHere).length}
            shown={shown}
          />
        )
      }
      foot={picking && picked.size > 0 && <BulkBar picked={chosen} farmAssured={farmAssured} onMark={mark} />}
    >
      {(animal) => (
        <AnimalRow
          animal={animal}
          farmAssured={farmAssured}
          held={held?.get(animal.id)}
          picked={picking ? picked.has(animal.id) : undefined}
          onPress={onPress}
        />
      )}
    </ListScreen>
  );
}
