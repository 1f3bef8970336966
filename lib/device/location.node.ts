/** For tests: where the phone is. */
export const location = { at: null as [number, number] | null };

export const whereAmI = async () => location.at;
