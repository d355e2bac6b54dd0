import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { normalizePath, type Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { findBrowser, ROOT } from './scripts/prepare.mjs';

const resolve = { tsconfigPaths: true };
const root = normalizePath(ROOT);
/** For a folder like "My apps": Vitest names the test that mocks a module by its address there. */
const mocksBelowBlanks: Plugin = {
  name: 'mocks-below-blanks',
  enforce: 'pre',
  resolveId(id, importer) {
    const within = root === encodeURI(root) ? null : importer?.split(encodeURI(root))[1];
    return within ? this.resolve(id, root + decodeURI(within)) : null;
  },
};
/** What a busy machine needs: the same test on an idle one ends as soon as it can. */
const patience = {
  retry: process.env.CI ? 2 : 0,
  expect: { poll: { timeout: 5000 } },
  setupFiles: ['tests/support/patience.ts'],
};

export default defineConfig({
  test: {
    projects: [
      {
        resolve,
        test: {
          ...patience,
          name: 'node',
          environment: 'node',
          testTimeout: 15_000,
          include: ['{src,tessel,generated,stand-ins,tests}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.browser.test.*', '**/*.e2e.test.*', '**/node_modules/**'],
        },
      },
      {
        resolve,
        plugins: [react(), tailwind(), mocksBelowBlanks],
        optimizeDeps: {
          // Found late, they would reload the page in the middle of a test.
          include: [
            'react',
            'react/jsx-runtime',
            'react/jsx-dev-runtime',
            'react-dom',
            'react-dom/client',
            'vitest-browser-react',
            '@tanstack/react-query',
            'axe-core',
            'class-variance-authority',
            'clsx',
            'convex/browser',
            'convex/react',
            'convex/server',
            'convex/values',
            'lucide-react',
            'tailwind-merge',
            'zod',
          ],
        },
        test: {
          ...patience,
          setupFiles: [
            ...patience.setupFiles,
            'tests/support/replaced-classes.ts',
            'tests/support/mouse-away.ts',
          ],
          name: 'browser',
          // Beside the others, each would only take longer.
          sequence: { groupOrder: 1 },
          // The first test of a file also has what it opens compiled, up to 200 modules.
          testTimeout: 60_000,
          include: ['{src,tessel,generated,stand-ins,tests}/**/*.browser.test.{ts,tsx}'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 1280, height: 800 },
            provider: playwright({
              actionTimeout: 10_000,
              launchOptions: { executablePath: findBrowser() ?? undefined },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        resolve,
        test: {
          ...patience,
          name: 'e2e',
          environment: 'node',
          // The whole app wants the machine for itself.
          sequence: { groupOrder: 2 },
          include: ['tests/**/*.e2e.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          fileParallelism: false,
        },
      },
    ],
  },
});
