// Shows every part of the kit and every icon on one page: node dev/gallery/serve.mjs [port]
import { resolve } from 'node:path';
import { createServer } from 'vite';

const root = resolve(import.meta.dirname, '../..');
const extensions = ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.js', '.json'];
const server = await createServer({
  configFile: false,
  root,
  define: { __DEV__: 'true', 'process.env.EXPO_OS': '"web"', 'process.env.NODE_ENV': '"development"' },
  resolve: {
    extensions,
    alias: [
      { find: /^@\//, replacement: `${root}/` },
      { find: /^expo$/, replacement: 'expo-modules-core' },
      { find: /^react-native$/, replacement: 'react-native-web' },
      { find: /^expo-router$/, replacement: `${root}/dev/gallery/router.ts` },
    ],
  },
  optimizeDeps: { entries: ['dev/gallery/index.html'], rolldownOptions: { resolve: { extensions } } },
  server: { port: Number(process.argv[2] ?? 8090), open: false },
});
await server.listen();
console.log(`The gallery: ${server.resolvedUrls.local[0]}dev/gallery/`);
