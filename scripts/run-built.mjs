// Builds scripts written like the app itself, with its imports, and runs them one after another.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { installPackages, ROOT, requireBrowser } from './prepare.mjs';

/** Some scripts build a page of their own, others start the app as its tests do, or play its games. */
const TOOLS = ['vite', '@vitejs/plugin-react', '@tailwindcss/vite', 'vitest', 'wasmoon-lua5.1'];

/**
 * @param {string} folder a folder of scripts
 * @param {string[]} names parts of the names of those to run; all of them when there are none
 * @returns {Promise<{ name: string, module: any, file: string }[]>}
 */
export async function buildScripts(folder, names) {
  const found = readdirSync(join(ROOT, folder))
    .filter((file) => file.endsWith('.ts'))
    .map((file) => file.slice(0, -3))
    .filter((name) => names.length === 0 || names.some((part) => name.includes(part)));
  if (found.length === 0) {
    console.error(`Nothing in ${folder} is called "${names.join('" or "')}".`);
    process.exit(1);
  }

  installPackages();
  process.env.BV_BROWSER = requireBrowser();
  const { build } = await import('vite');
  const { buildChanged, modules } = await import('./build.mjs');
  await buildChanged();
  const target = folder.replaceAll('/', '-');
  const entries = Object.fromEntries(found.map((name) => [name, `${folder}/${name}.ts`]));
  const config = modules(target, entries);
  const external = [...config.ssr.external, ...TOOLS];
  await build({ logLevel: 'warn', ...config, ssr: { noExternal: true, external } });
  return found.map((name) => {
    const file = join(ROOT, 'out', target, `${name}.js`);
    return { name, file, module: () => import(pathToFileURL(file).href) };
  });
}
