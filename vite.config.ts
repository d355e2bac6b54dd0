import { existsSync } from 'node:fs';
import { join } from 'node:path';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

const PAGES = join(import.meta.dirname, 'src/renderer');

/** Where a page may connect: the addresses of the build's backend, or this machine's local world. */
function connectSources(env: NodeJS.ProcessEnv) {
  const backend = env.BV_BACKEND_URL;
  if (!backend) {
    return ['localhost', '127.0.0.1']
      .flatMap((host) => [`http://${host}:*`, `ws://${host}:*`])
      .join(' ');
  }
  const { origin } = new URL(backend);
  return `${origin} ${origin.replace(/^http/, 'ws')}`;
}

const contentSecurityPolicy: Plugin = {
  name: 'brevane-content-security-policy',
  transformIndexHtml: {
    order: 'pre',
    handler: (html, { server }) =>
      html
        .replaceAll('%BV_CONNECT%', connectSources(process.env))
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
  plugins: [react(), tailwind(), contentSecurityPolicy],
  build: {
    outDir: join(import.meta.dirname, 'out/renderer'),
    emptyOutDir: true,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      input: ['index.html', 'overlay.html'].map((page) => join(PAGES, page)).filter(existsSync),
    },
  },
});
