import { defineConfig } from 'vitest/config';

const root = import.meta.dirname;

// Two kinds of test: the records and rules in plain Node, and drawn screens in jsdom. Both run on real SQLite.
export default defineConfig({
  test: {
    projects: [
      {
        resolve: { extensions: ['.node.ts', '.ts', '.tsx', '.js', '.json'], alias: { '@': root } },
        test: { name: 'store', include: ['{lib,dev}/**/*.test.ts'] },
      },
      {
        define: { __DEV__: 'false', 'process.env.EXPO_OS': '"web"' },
        resolve: {
          extensions: ['.node.ts', '.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.js', '.json'],
          mainFields: ['browser', 'module', 'main'],
          alias: [
            { find: /^@\//, replacement: `${root}/` },
            { find: /^expo$/, replacement: 'expo-modules-core' },
            { find: /^react-native$/, replacement: 'react-native-web' },
          ],
        },
        test: {
          name: 'screens',
          include: ['ui/**/*.test.{ts,tsx}', '{lib,dev}/**/*.test.tsx'],
          environment: 'jsdom',
          setupFiles: ['dev/screens/setup.ts'],
          server: { deps: { inline: [/expo/, /react-native/] } },
        },
      },
    ],
  },
});
