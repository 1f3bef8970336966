import type { build as Build } from './build';

/** A phone that tests can change. */
export const build: typeof Build = {
  dev: false,
  version: '1.0.0',
  number: '1',
  runtime: '1.0.0',
  update: null,
  osFamily: 'Android',
  osLevel: '36',
  osVersion: '16',
  maker: 'Test',
  modelId: 'T1',
  model: 'Test phone',
};

export const screenSize = () => ({ width: 390, height: 844, scale: 3 });
export const windowSize = () => ({ width: 390, height: 800, scale: 3 });
