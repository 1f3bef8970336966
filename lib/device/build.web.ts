import Constants from 'expo-constants';
import type { build as Build } from './build';

/** As browsers name them, each before what else stands in the same text. */
const SYSTEMS = ['Android', 'iPhone', 'iPad', 'Windows', 'Mac OS', 'Linux'];

export const build: typeof Build = {
  dev: __DEV__,
  version: Constants.expoConfig?.version ?? null,
  number: null,
  runtime: null,
  update: null,
  osFamily: SYSTEMS.find((name) => navigator.userAgent.includes(name)) ?? 'Browser',
  osLevel: 'web',
  osVersion: null,
  maker: null,
  modelId: null,
  model: navigator.userAgent,
};

export const screenSize = () => ({ width: screen.width, height: screen.height, scale: devicePixelRatio });
export const windowSize = () => ({ width: innerWidth, height: innerHeight, scale: devicePixelRatio });
