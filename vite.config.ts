import { join } from 'node:path';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { sampleCatalogues } from './stand-ins/catalogues/sample-catalogues.mjs';
import { sampleMapTiles } from './stand-ins/catalogues/sample-map-tiles.mjs';

const PAGES = join(import.meta.dirname, 'src/renderer');

/** Without an address of its own, a build belongs to the local world on this machine. */
const LOCAL_WORLD = ['http://localhost:*', 'http://127.0.0.1:*'];

function withSockets(servers: string[]) {
  return servers.flatMap((origin) => [origin, origin.replace(/^http/, 'ws')]).join(' ');
}

const origins = (address?: string) => (address ? [new URL(address).origin] : LOCAL_WORLD);

const { BV_BACKEND_URL, BV_WEB_APP_ORIGIN, BV_CDN_ORIGIN } = process.env;
const { BV_GAME_ICON_ORIGIN = BV_CDN_ORIGIN } = process.env;
const BACKEND = origins(BV_BACKEND_URL);
/**
 * Any other server would learn from a member's picture who looks at it, and could send whatever a
 * decoder stumbles over. Accounts have theirs from Discord, characters of WoW from Battle.net.
 */
const PICTURES = new Set([
  ...[BV_BACKEND_URL, BV_WEB_APP_ORIGIN, BV_CDN_ORIGIN, BV_GAME_ICON_ORIGIN].flatMap(origins),
  'https://cdn.discordapp.com',
  'https://*.worldofwarcraft.com',
]);

const contentSecurityPolicy: Plugin = {
  name: 'brevane-content-security-policy',
  transformIndexHtml: {
    order: 'pre',
    handler: (html, { server }) =>
      html
        .replaceAll('%BV_CONNECT%', withSockets(BACKEND))
        .replaceAll('%BV_PICTURES%', [...PICTURES].join(' '))
        // The page server's client for live edits is an inline script.
        .replace("script-src 'self'", server ? "script-src 'self' 'unsafe-inline'" : '$&'),
  },
};

/** The app's two pages; they are loaded from files, so every address in them is relative. */
export default defineConfig({
  root: PAGES,
  base: './',
  envPrefix: 'BV_',
  resolve: { tsconfigPaths: true },
  plugins: [
    react(),
    tailwind(),
    contentSecurityPolicy,
    !BV_BACKEND_URL && [sampleCatalogues, sampleMapTiles],
  ],
  build: {
    outDir: join(import.meta.dirname, 'out/renderer'),
    emptyOutDir: true,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    // The reader of screenshots carries its engine and its language with it.
    chunkSizeWarningLimit: 9000,
    rolldownOptions: {
      input: ['index.html', 'overlay.html'].map((page) => join(PAGES, page)),
    },
  },
});
