const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
config.resolver.assetExts.push('wasm', 'woff2');
config.transformer.minifierPath = require.resolve('./dev/minifier.cjs');

// The router can use these, but no screen here makes it, and importing worklets alone raises a phone's memory a lot.
// They stay in package.json, else npm installs newer ones for the router; `expo.autolinking` there keeps their native
// halves out of the phones' builds.
const UNUSED = /^react-native-(worklets|reanimated|gesture-handler)($|\/)/;
// What SQLite tells a developer's tools is of no use to a farmer.
const isUnused = ({ dev }, name) => UNUSED.test(name) || (!dev && name === 'expo/devtools');
config.resolver.resolveRequest = (context, name, platform) =>
  isUnused(context, name) ? { type: 'empty' } : context.resolveRequest(context, name, platform);

// These are written into the code, and what was built with other values must not come from the cache.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
config.cacheVersion = JSON.stringify(settings.sort());

module.exports = config;
