import { defineConfig } from 'vitest/config';

const root = import.meta.dirname;

// Every wait ends as soon as what it waits for is there. Only a fault ever reaches these limits, however busy the machine.
const patience = { testTimeout: 600_000, hookTimeout: 600_000, expect: { poll: { timeout: 180_000 } } };

// The records and rules in plain Node, drawn screens in jsdom, both on real SQLite; and walks through the built app.
export default defineConfig({
  test: {
    projects: [
      {
        resolve: { extensions: ['.node.ts', '.ts', '.tsx', '.js', '.json'], alias: { '@': root } },
        test: { ...patience, name: 'store', include: ['{lib,dev}/**/*.test.ts'] },
      },
      {
        define: { __DEV__: 'false', 'process.env.EXPO_OS': '"web"' },
        resolve: {
          extensions: ['.node.ts', '.node.tsx', '.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.js', '.json'],
          mainFields: ['browser', 'module', 'main'],
          alias: [
            { find: /^@\//, replacement: `${root}/` },
            { find: /^expo$/, replacement: 'expo-modules-core' },
            { find: /^react-native$/, replacement: 'react-native-web' },
          ],
        },
        test: {
          ...patience,
          name: 'screens',
          include: ['ui/**/*.test.{ts,tsx}', '{lib,dev}/**/*.test.tsx'],
          environment: 'jsdom',
          setupFiles: ['dev/screens/setup.ts'],
          server: { deps: { inline: [/expo/, /react-native/] } },
        },
      },
      {
        resolve: { extensions: ['.node.ts', '.ts', '.js', '.json'], alias: { '@': root } },
        // On a busy machine a page may move under a press. A walk that failed is walked once more, and the output tells both
        // that it was and what its phones showed.
        test: { ...patience, name: 'walks', include: ['dev/browser/**/*.walk.ts'], retry: 1 },
      },
      {
        resolve: { extensions: ['.node.ts', '.ts', '.js', '.json'], alias: { '@': root } },
        test: { ...patience, name: 'phones', include: ['dev/phone/**/*.trial.ts'] },
      },
    ],
  },
});
