import { randomUUID } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { DatabaseSync, type DatabaseSyncInstance, type StatementSyncInstance } from '@photostructure/sqlite';
import app from '@/app.json';
import { audio } from './audio';
import { Emitter, standIn, type Os } from './native';
import { speech } from './speech';

const MISSING = ['ExpoGo', 'ExpoDomWebView'];

/** Expo's own native modules, of a phone that keeps its files in `home`. */
export function expoModules(os: Os, home: string, fetch: object) {
  const categories = new Map<string, unknown>();
  const printed: object[] = [];
  const ear = speech(os);
  const { module: taskManager, run: runTask } = tasks();
  const modules: Record<string, object> = {
    ExponentConstants: { manifest: JSON.stringify(app.expo), executionEnvironment: 'bare', platform: { [os]: {} } },
    ExpoUpdates: { isEmbeddedLaunch: true, manifestString: '{}', localAssets: {} },
    ExpoFetchModule: fetch,
    ExpoSQLite: { ...sqlite(os), defaultDatabaseDirectory: home },
    ExpoSecureStore: keychain(home),
    ExponentFileSystem: files(home),
    ExpoAudio: audio(`${pathToFileURL(home)}/`),
    ExpoSpeechRecognition: ear,
    ExpoPrint: { print: async (paper: object) => void printed.push(paper) },
    ExpoNetwork: { getNetworkStateAsync: async () => ({ isConnected: true }) },
    ExpoFontLoader: { getLoadedFonts: () => [] },
    ExpoAsset: { downloadAsync: async (address: string) => address },
    ExponentImagePicker: { getPendingResultAsync: onceOn(os, { assets: [{ type: 'image', base64: btoa('a bill') }] }) },
    ExpoTaskManager: taskManager,
    ExpoNotificationsEmitter: { getLastNotificationResponse: () => null },
    ExpoNotificationPermissionsModule: { getPermissionsAsync: async () => ({ granted: true }) },
    ExpoNotificationScheduler: { getAllScheduledNotificationsAsync: async () => [] },
    ExpoNotificationCategoriesModule: oneAtATime(categories),
  };
  const made = new Map<string, object>();
  const module = (name: string) => {
    if (MISSING.includes(name)) return undefined;
    const found = made.get(name) ?? standIn(Object.assign(new Emitter(), modules[name]), async () => null);
    made.set(name, found);
    return found;
  };
  return {
    categories,
    printed,
    ear,
    runTask,
    expo: {
      EventEmitter: Emitter,
      NativeModule: Emitter,
      SharedObject: Emitter,
      SharedRef: Emitter,
      modules: new Proxy({}, { get: (_, name) => (typeof name === 'symbol' ? undefined : module(name)) }),
      uuidv4: randomUUID,
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
    },
  };
}

function sqlite(os: Os) {
  class NativeDatabase extends Emitter {
    file: DatabaseSyncInstance;
    constructor(path: string) {
      super();
      this.file = new DatabaseSync(path);
    }
    async initAsync() {}
    async prepareAsync(statement: NativeStatement, sql: string) {
      statement.prepared = this.file.prepare(sql);
    }
  }
  class NativeStatement extends Emitter {
    prepared!: StatementSyncInstance;
    rows: unknown[][] = [];
    async runAsync(_file: NativeDatabase, given: Record<string, string | number | null>) {
      // Android binds whole numbers as such, an iPhone binds every number as a fraction.
      const values = Object.values(given).map((value) =>
        os === 'android' && Number.isInteger(value) ? BigInt(value!) : value,
      );
      const columns = this.prepared.columns().map(({ name }) => name);
      if (!columns.length) {
        const { changes } = this.prepared.run(...values);
        return { changes: Number(changes), lastInsertRowId: 0, firstRowValues: [] };
      }
      this.rows = (this.prepared.all(...values) as Record<string, unknown>[]).map((row) =>
        columns.map((name) => row[name]),
      );
      return { changes: 0, lastInsertRowId: 0, firstRowValues: this.rows.shift() ?? [] };
    }
    getAllAsync = async () => this.rows.splice(0);
    getColumnNamesAsync = async () => this.prepared.columns().map(({ name }) => name);
    async finalizeAsync() {}
  }
  return { NativeDatabase, NativeStatement, ensureDatabasePathExistsAsync: async () => {} };
}

function keychain(home: string) {
  const path = join(home, 'keychain.json');
  const secrets = new Map<string, string>(existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : []);
  const keep = () => writeFileSync(path, JSON.stringify([...secrets]));
  return {
    getValueWithKeyAsync: async (key: string) => secrets.get(key) ?? null,
    setValueWithKeyAsync: async (value: string, key: string) => (secrets.set(key, value), keep()),
    deleteValueWithKeyAsync: async (key: string) => (secrets.delete(key), keep()),
  };
}

/** Android may have ended the app while a photo was taken. It hands that over once. */
function onceOn(os: Os, photo: object) {
  const waiting = os === 'android' ? [photo] : [];
  return async () => waiting.pop() ?? null;
}

/** Runs the app's tasks, each until the app says that it is done. */
function tasks() {
  const EVENT_NAME = 'task';
  const ending = new Map<string, () => void>();
  const news = new Emitter();
  return {
    module: {
      EVENT_NAME,
      addListener: news.addListener.bind(news),
      notifyTaskFinishedAsync: async (_name: string, { eventId }: { eventId: string }) => ending.get(eventId)!(),
    },
    run: (taskName: string, data: object) =>
      new Promise<void>((end) => {
        const eventId = randomUUID();
        ending.set(eventId, end);
        news.emit(EVENT_NAME, { data, error: null, executionInfo: { eventId, taskName } });
      }),
  };
}

function files(home: string) {
  const folder = (name: string) => {
    mkdirSync(join(home, name), { recursive: true });
    return `${pathToFileURL(join(home, name))}/`;
  };
  return {
    bundleDirectory: '',
    documentDirectory: folder('files'),
    cacheDirectory: folder('cache'),
    makeDirectoryAsync: async (address: string) => void mkdirSync(fileURLToPath(address), { recursive: true }),
    readAsStringAsync: async (address: string) => readFileSync(fileURLToPath(address), 'utf8'),
    writeAsStringAsync: async (address: string, text: string) => writeFileSync(fileURLToPath(address), text),
    copyAsync: async ({ from, to }: { from: string; to: string }) =>
      copyFileSync(fileURLToPath(from), fileURLToPath(to)),
    readDirectoryAsync: async (address: string) => readdirSync(fileURLToPath(address)),
    deleteAsync: async (address: string) => rmSync(fileURLToPath(address), { recursive: true, force: true }),
    getInfoAsync: async (address: string) => {
      const path = fileURLToPath(address);
      return existsSync(path) ? { exists: true, isDirectory: false, size: statSync(path).size } : { exists: false };
    },
  };
}

/** An iPhone adds a category to those that it has read before; of several that are added at once only the last stays. */
function oneAtATime(categories: Map<string, unknown>) {
  return {
    setNotificationCategoryAsync: async (name: string, buttons: unknown) => {
      const known = [...categories];
      await new Promise((next) => setTimeout(next, 2));
      categories.clear();
      for (const [key, value] of known) categories.set(key, value);
      categories.set(name, buttons);
      return { identifier: name };
    },
  };
}
