import Constants from 'expo-constants';
import type { build as Build } from './build';

export const build: typeof Build = {
  dev: __DEV__,
  version: Constants.expoConfig?.version ?? null,
  number: null,
  runtime: null,
  update: null,
  osLevel: 'web',
  osVersion: null,
  maker: null,
  modelId: null,
  model: navigator.userAgent,
};

export const screenSize = () => ({ width: screen.width, height: screen.height, scale: devicePixelRatio });
export const windowSize = () => ({ width: innerWidth, height: innerHeight, scale: devicePixelRatio });
