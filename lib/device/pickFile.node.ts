import type { PickedFile } from './pickFile';

/** For tests: the files that the farmer chooses next. With none laid ready they think better of it. */
export const picks: PickedFile[] = [];

export const pickFile = async (_kinds?: string[]): Promise<PickedFile | null> => picks.shift() ?? null;
