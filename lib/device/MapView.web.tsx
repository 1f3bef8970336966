import { lazyView } from './lazyView';

export const MapView = lazyView(() => import('./MapCanvas.web'), { canWait: true });
