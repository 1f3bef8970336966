import * as app from 'expo-application';
import Constants from 'expo-constants';
import * as device from 'expo-device';
import * as updates from 'expo-updates';
import { Dimensions, Platform } from 'react-native';

const configured = Constants.expoConfig;

/** What runs on what: the app as it was built, the update that it runs, and the phone. */
export const build = {
  dev: __DEV__,
  version: configured?.version ?? null,
  number: app.nativeBuildVersion ?? configured?.android?.versionCode?.toString() ?? null,
  /** Which updates fit this build. */
  runtime: updates.runtimeVersion,
  /** The running update; null when the app runs the code it was installed with. */
  update: updates.isEmbeddedLaunch ? null : updates.updateId,
  osFamily: Platform.OS === 'ios' ? 'iOS' : 'Android',
  /** The system's number for programs (Android's API level), and the one that its owner knows. */
  osLevel: String(Platform.Version),
  osVersion: device.osVersion,
  maker: device.manufacturer,
  modelId: device.modelId as string | null,
  model: device.modelName,
};

/** Sizes in points; `scale` is how many pixels make one. */
export const screenSize = () => sizeOf('screen');
export const windowSize = () => sizeOf('window');

function sizeOf(what: 'screen' | 'window') {
  const { width, height, scale } = Dimensions.get(what);
  return { width, height, scale };
}
