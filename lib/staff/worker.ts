import { meta } from '@/lib/store/meta';

/** Whether this phone joined a farm as staff: it puts down hours and holds no records. */
export const isWorkerPhone = async () => (await meta('role')) === 'worker';
