import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

export default defineConfig({
  root: import.meta.dirname,
  // Apart from the app's, which may be running at the same time.
  cacheDir: '../../node_modules/.vite-kit-page',
  resolve: { tsconfigPaths: true },
  plugins: [react(), tailwind()],
});
