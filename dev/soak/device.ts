import type * as dialogs from '@/lib/device/dialogs';
import type * as files from '@/lib/device/files';
import type * as secrets from '@/lib/device/secrets';
import type { openFile as OpenFile } from '@/lib/device/sqlite';

/** What a phone of the soak lies on; the game hands it to each start of the app. */
export type Device = {
  openFile: typeof OpenFile;
  files: Map<string, string>;
  secrets: Map<string, string>;
  /** Told from inside a save that it is the farmer's own. */
  editing: () => void;
};
declare const device: Device;

export const { openFile, editing } = device;

export const fileSize: typeof files.fileSize = async (address) => device.files.get(address)?.length ?? null;
export const deleteFile: typeof files.deleteFile = async (address) => void device.files.delete(address);
export const inDocuments = (name = '') => `file:///documents/${name}`;
export const download: typeof files.download = async () => 404;
export const readBase64: typeof files.readBase64 = async (address) => {
  const content = device.files.get(address);
  if (content === undefined) throw new Error('No such file');
  return btoa(content);
};

export const getSecret: typeof secrets.getSecret = async (name) => device.secrets.get(name) ?? null;
export const setSecret: typeof secrets.setSecret = async (name, value) => void device.secrets.set(name, value);
export const removeSecret: typeof secrets.removeSecret = async (name) => void device.secrets.delete(name);

export const notifyNow = async () => {};
export const choose: typeof dialogs.choose = async (_title, _message, [first]) =>
  (typeof first === 'object' ? first.label : first)!;
export const tell: typeof dialogs.tell = async () => {};
