/** For tests: where the phone is. */
export const location = { at: null as [number, number] | null };

export const mayLocate = async () => !!location.at;
export const whereAmI = async () => location.at;
