const { readdirSync } = require('node:fs');
const { defineConfig } = require('eslint/config');

// The layers of lib/, lowest first: a folder imports itself and what stands before it.
const layers = ['base', 'device', 'store', 'link'];
// The rooms stand above them. These three are there for the others, and import no room themselves.
const shared = ['herd', 'money', 'records'];
const onTop = ['today', 'assistant'];
const rooms = readdirSync(`${module.path}/lib`, { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && ![...layers, ...shared, ...onTop].includes(entry.name))
  .map(({ name }) => name);
const within = (target, ...names) => ({
  target: `./lib/${target}`,
  from: './lib',
  except: [...names, target].map((name) => `./${name}`),
});

module.exports = defineConfig([
  { ignores: ['dist*/**', 'android/**', 'ios/**', '.expo/**'] },
  require('eslint-config-expo/flat'),
  { rules: { 'import/no-named-as-default': 'off', 'react/no-unescaped-entities': 'off' } },
  {
    files: ['**/*.{ts,tsx}'],
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      'import/no-cycle': 'error',
      'import/no-restricted-paths': [
        'error',
        {
          zones: [
            { target: './lib', from: ['./ui', './routes'] },
            { target: './ui', from: './routes' },
            { target: './lib/!(today|assistant)/**', from: './lib/@(today|assistant)/**' },
            { target: './ui/kit', from: './lib', except: ['./base', './device'] },
            {
              target: './ui/kit',
              from: './ui',
              except: ['./kit', './theme.ts', './icons.tsx', './trySave.ts', './useRecords.ts'],
            },
            ...layers.map((name, i) => within(name, ...layers.slice(0, i))),
            ...shared.map((name) => within(name, ...layers)),
            ...rooms.map((name) => within(name, ...layers, ...shared)),
          ],
        },
      ],
      'import/order': [
        'error',
        {
          groups: ['builtin', 'external', 'internal', ['parent', 'sibling']],
          pathGroups: [{ pattern: '@/**', group: 'internal' }],
          pathGroupsExcludedImportTypes: [],
          alphabetize: { order: 'asc', caseInsensitive: true },
          'newlines-between': 'never',
        },
      ],
    },
  },
  {
    files: ['{ui,routes}/**/*.tsx'],
    ignores: ['ui/kit/Live.tsx'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'JSXAttribute[name.name="aria-live"], JSXOpeningElement[name.name!="Live"] > JSXAttribute[value.value=/^(alert|status)$/]',
          message: 'On a phone that may be silent: use ui/kit/Live.',
        },
      ],
    },
  },
  {
    files: ['{lib,ui,routes}/**/*.{ts,tsx}'],
    ignores: ['lib/device/**', 'ui/kit/**', 'ui/theme.ts', 'routes/**/_layout.tsx', '**/*.test.{ts,tsx}'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: 'react-native',
              importNames: ['Alert', 'Linking', 'Platform', 'Share', 'Text', 'TextInput'],
              message: 'Use lib/device or ui/kit.',
            },
          ],
          patterns: [
            {
              regex: '^(expo-(?!router)|@rnmapbox|maplibre|react-native-(ble|svg|tcp))',
              message: 'Only lib/device talks to the phone.',
            },
          ],
        },
      ],
    },
  },
]);
