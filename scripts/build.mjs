// Builds the app and what stands in for the outside world, each part only when its sources changed.
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join, relative, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'vite';
import { ROOT } from './prepare.mjs';

/** Packages that stay outside the bundles: programs, native code and what finds files beside itself. */
const EXTERNAL = ['electron', 'electron-updater', 'koffi', 'tesseract.js', 'playwright-core'];

/**
 * One build of modules for Node.
 * @param {string} folder
 * @param {Record<string, string>} entries
 */
export function modules(folder, entries) {
  return {
    configFile: false,
    root: ROOT,
    envPrefix: 'BV_',
    resolve: { tsconfigPaths: true },
    ssr: { noExternal: true, external: EXTERNAL },
    build: {
      ssr: true,
      target: 'node20',
      outDir: join(ROOT, 'out', folder),
      emptyOutDir: true,
      rolldownOptions: {
        input: Object.fromEntries(
          Object.entries(entries).map(([name, file]) => [name, join(ROOT, file)]),
        ),
        output: { format: 'es', entryFileNames: '[name].js', chunkFileNames: 'chunk-[hash].js' },
      },
    },
  };
}

/**
 * A sandboxed preload script is one CommonJS file without imports.
 * @param {string} name
 */
function bridge(name) {
  return {
    configFile: false,
    root: ROOT,
    resolve: { tsconfigPaths: true },
    ssr: { noExternal: true, external: ['electron'] },
    build: {
      ssr: true,
      target: 'chrome140',
      outDir: join(ROOT, 'out/bridge'),
      emptyOutDir: false,
      rolldownOptions: {
        input: { [name]: join(ROOT, `src/bridge/${name}.ts`) },
        output: { format: 'cjs', entryFileNames: '[name].cjs', codeSplitting: false },
      },
    },
  };
}

const LIBRARIES = [
  'src/shared',
  'src/lib',
  'generated',
  'data',
  'package.json',
  'package-lock.json',
  'tsconfig.json',
  'scripts',
];

/** @type {{ name: string, sources: string[], configs: () => object[] }[]} */
const TARGETS = [
  {
    name: 'renderer',
    sources: [
      'src/renderer',
      'tessel',
      'stand-ins/catalogues',
      'stand-ins/backend/world',
      'vite.config.ts',
    ],
    configs: () => [{ configFile: join(ROOT, 'vite.config.ts') }],
  },
  {
    name: 'main',
    sources: ['src/main'],
    configs: () => [
      modules('main', {
        index: 'src/main/index.ts',
        'save-worker': 'src/main/addon/save-worker.ts',
      }),
    ],
  },
  {
    name: 'bridge',
    sources: ['src/bridge'],
    configs: () => [bridge('main-window'), bridge('overlay')],
  },
  {
    name: 'shell',
    sources: ['stand-ins/shell'],
    configs: () => [
      modules('shell', {
        register: 'stand-ins/shell/register.ts',
        electron: 'stand-ins/shell/electron.ts',
        control: 'stand-ins/shell/control-client.ts',
      }),
    ],
  },
  {
    name: 'backend',
    sources: ['stand-ins/backend', 'stand-ins/catalogues', 'src/main/system'],
    configs: () => [modules('backend', { serve: 'stand-ins/backend/serve.ts' })],
  },
  {
    name: 'collector',
    sources: [
      'stand-ins/collector',
      'stand-ins/backend/world',
      'src/main/support/runtime-probe.ts',
    ],
    configs: () => [
      modules('collector', {
        'aion2-collector-boot': 'stand-ins/collector/aion2-collector-boot.ts',
      }),
    ],
  },
];

/** The files and folders that these parts are made of. */
export function sourcesOf(/** @type {string[]} */ names) {
  const sources = TARGETS.filter(({ name }) => names.includes(name)).flatMap(
    (target) => target.sources,
  );
  return [...sources, 'src/shared', 'src/lib'].map((source) => join(ROOT, source));
}

/** @param {string} path @returns {string[]} */
function files(path) {
  const full = join(ROOT, path);
  if (!statSync(full).isDirectory()) return [full];
  return readdirSync(full, { recursive: true, encoding: 'utf8' }).map((file) => join(full, file));
}

/** What a part is built from: names, sizes and times, and the settings that are built in. */
function fingerprint(/** @type {string[]} */ sources) {
  const hash = createHash('sha256');
  for (const file of [...sources, ...LIBRARIES].flatMap(files).sort()) {
    const { mtimeMs, size } = statSync(file);
    hash.update(`${file}\n${size}\n${mtimeMs}\n`);
  }
  const settings = Object.entries(process.env).filter(([name]) =>
    /^BV_.+_(URL|ORIGIN|KEY|DIGEST|TEST)$/.test(name),
  );
  return hash.update(JSON.stringify(settings.sort())).digest('hex');
}

/**
 * A part would not be built again for a change in a file that its sources leave out.
 * @param {string} name
 * @param {string[]} sources
 * @returns {import('vite').Plugin}
 */
function checkSources(name, sources) {
  const known = [...sources, ...LIBRARIES, 'node_modules'];
  return {
    name: 'brevane-sources',
    buildEnd(error) {
      if (error) return;
      for (const id of this.getModuleIds()) {
        const file = relative(ROOT, id.split('?')[0] ?? '').replaceAll(sep, '/');
        const isOwn = id.startsWith(ROOT) && existsSync(join(ROOT, file));
        if (isOwn && !known.some((path) => file === path || file.startsWith(`${path}/`)))
          this.error(`Add ${file} to the sources of "${name}" in scripts/build.mjs.`);
      }
    },
  };
}

/**
 * Builds every part whose sources changed.
 * @param {string[]} [only] names of the parts to look at; all by default
 */
export async function buildChanged(only) {
  const stamps = join(ROOT, 'out', '.built');
  mkdirSync(stamps, { recursive: true });
  const wanted = TARGETS.filter(({ name }) => !only || only.includes(name));
  await Promise.all(
    wanted.map(async ({ name, sources, configs }) => {
      const stamp = join(stamps, name);
      const current = fingerprint(sources);
      if (existsSync(stamp) && readFileSync(stamp, 'utf8') === current) return;
      // Broken off, a build leaves nothing that could be taken for a whole one.
      rmSync(stamp, { force: true });
      const plugins = [checkSources(name, sources)];
      for (const config of configs()) await build({ logLevel: 'warn', plugins, ...config });
      writeFileSync(stamp, current);
    }),
  );
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) await buildChanged();
