/** The age groups that cattle climb, lowest first. */
export const LADDER = ['Calf', 'Youngstock', 'Store cattle', 'Finishers'] as const;
export type Rung = (typeof LADDER)[number];

/** Cattle in Breeding are off the ladder: only the farmer, or a calving, moves them. */
export const GROUPS = [...LADDER, 'Breeding'] as const;
export type CattleGroup = (typeof GROUPS)[number];
