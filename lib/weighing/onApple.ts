import { build } from '@/lib/device/build';

/** Whether this is an iPhone or iPad, whose settings go by names of their own. */
export const onApple = () => /^i/.test(build.osFamily);
