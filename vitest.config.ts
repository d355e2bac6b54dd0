import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './scripts/prepare.mjs';

const resolve = { tsconfigPaths: true };

export default defineConfig({
  test: {
    projects: [
      {
        resolve,
        test: {
          name: 'node',
          environment: 'node',
          include: ['{src,tessel,generated,stand-ins,tests}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.browser.test.*', '**/*.e2e.test.*', '**/node_modules/**'],
        },
      },
      {
        resolve,
        plugins: [react(), tailwind()],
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
            'luxon',
            'tailwind-merge',
            'zod',
          ],
        },
        test: {
          name: 'browser',
          include: ['{src,tessel,generated,stand-ins,tests}/**/*.browser.test.{ts,tsx}'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 1280, height: 800 },
            provider: playwright({ launchOptions: { executablePath: findBrowser() ?? undefined } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        resolve,
        test: {
          name: 'e2e',
          environment: 'node',
          include: ['tests/**/*.e2e.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          fileParallelism: false,
        },
      },
    ],
  },
});
