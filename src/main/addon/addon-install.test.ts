import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { gameComputer } from '../../../tests/support/game-computer';
import { installAddon, installedAddon, resolveAddonSourcePath } from './addon-install';

/** Lets the install fail, or end with the process, at one of the steps that change a file. */
const cut = vi.hoisted(() => ({
  at: Number.POSITIVE_INFINITY,
  steps: 0,
  ends: false,
  lasts: 1,
  code: 'EIO',
}));

vi.mock('node:fs/promises', async (original) => {
  const real = await original<typeof import('node:fs/promises')>();
  type Change = (...args: string[]) => Promise<unknown>;
  const step =
    (change: Change): Change =>
    async (...args) => {
      cut.steps += 1;
      const step = cut.steps - 1;
      if (step < cut.at || step >= cut.at + cut.lasts) return change(...args);
      const [from = '', to = ''] = args;
      if (change === real.cp) await real.cp(join(from, 'Shared.lua'), join(to, 'Shared.lua'));
      if (cut.ends) return new Promise(() => {});
      throw Object.assign(new Error('The disk failed.'), { code: cut.code });
    };
  const { cp, mkdir, mkdtemp, rename, rm } = real;
  return {
    ...real,
    cp: step(cp as Change),
    mkdir: step(mkdir as Change),
    mkdtemp: step(mkdtemp as Change),
    rename: step(rename as Change),
    rm: step(rm as Change),
  };
});

const OLD = { 'Brevane.toc': '## Version: 1.0.0', 'Old.lua': 'old', 'Shared.lua': 'old' };
const NEW = {
  'Brevane.toc': '## Version: 2.0.0\n',
  'Shared.lua': 'new',
  'pages/New.lua': 'new',
  'media/logo.tga': 'new',
};

let place: ReturnType<typeof gameComputer>;
let source: string;
let installed: string;

function write(folder: string, files: Record<string, string>) {
  for (const [name, contents] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), contents);
  }
}

function read(folder: string) {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
  return Object.fromEntries(
    files.map((path) => [
      path.slice(folder.length + 1).replaceAll('\\', '/'),
      readFileSync(path, 'utf8'),
    ]),
  );
}

function begin() {
  const whole = { at: Number.POSITIVE_INFINITY, steps: 0, ends: false, lasts: 1, code: 'EIO' };
  Object.assign(cut, whole);
  place = gameComputer();
  source = join(place.folder, 'shipped', 'Brevane');
  installed = join(place.addonsPath, 'Brevane');
  write(source, NEW);
}
beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  begin();
});
afterEach(() => place.dispose());

test('installs into a client without addons, and replaces an older copy whole', async () => {
  const result = {
    ok: true,
    installedPath: installed,
    version: '2.0.0',
    fileCount: 3,
    error: null,
  };
  expect(await installAddon(source, place.addonsPath)).toEqual(result);
  expect(read(installed)).toEqual(NEW);

  rmSync(installed, { recursive: true });
  write(installed, OLD);
  const status = { installed: true, version: '2.0.0', path: installed };
  expect(await installedAddon(place.addonsPath, source)).toEqual({
    ...status,
    updatedFrom: '1.0.0',
  });
  expect(read(installed)).toEqual(NEW);
  expect(await installedAddon(place.addonsPath, source)).toEqual({ ...status, updatedFrom: null });
  expect(readdirSync(place.addonsPath)).toEqual(['Brevane']);
});

test('a failure at any step leaves the old addon or the new one', async () => {
  for (let at = 0; ; at += 1) {
    place.dispose();
    begin();
    write(installed, OLD);
    Object.assign(cut, { at, steps: 0 });
    const { ok } = await installAddon(source, place.addonsPath);
    expect(read(installed)).toEqual(ok ? NEW : OLD);
    if (cut.steps <= at) break;
    // Only clearing up may have failed.
    if (!ok) expect(readdirSync(place.addonsPath)).toEqual(['Brevane']);
  }
});

test('an update waits for a virus scanner that has a file of the addon open', async () => {
  write(installed, OLD);
  // The old addon has been moved away by then.
  Object.assign(cut, { at: 4, lasts: 2, code: 'EPERM' });
  expect(await installAddon(source, place.addonsPath)).toMatchObject({ ok: true });
  expect(read(installed)).toEqual(NEW);
});

test('an addon that cannot be moved back is kept, and brought back later', async () => {
  write(installed, OLD);
  // Moving the new addon in fails, and so does moving the old one back.
  Object.assign(cut, { at: 4, lasts: 2 });
  const { error } = await installAddon(source, place.addonsPath);
  const kept = error?.match(/^Couldn't restore the previous addon\. It is saved in (.*)\.$/)?.[1];
  expect(read(kept ?? '')).toEqual(OLD);
  expect((await installedAddon(place.addonsPath, null)).version).toBe('1.0.0');
  expect(read(installed)).toEqual(OLD);
});

test('a process that ends at any step leaves the old addon or the new one', async () => {
  for (let at = 0; ; at += 1) {
    place.dispose();
    begin();
    write(installed, OLD);
    Object.assign(cut, { at, steps: 0, ends: true });
    vi.resetModules();
    const ended = await import('./addon-install');
    const install = ended.installAddon(source, place.addonsPath);
    await Promise.race([install, vi.waitFor(() => expect(cut.steps).toBeGreaterThan(at))]);
    if (cut.steps <= at) break;

    vi.resetModules();
    const next = await import('./addon-install');
    const { installed: isThere, version } = await next.installedAddon(place.addonsPath, null);
    expect(isThere).toBe(true);
    expect(read(installed)).toEqual(version === '1.0.0' ? OLD : NEW);
  }
});

test('a source that lies in the addon folder is refused', async () => {
  write(installed, OLD);
  for (const overlapping of [installed, place.addonsPath, join(installed, 'inner')]) {
    write(overlapping, { 'Brevane.toc': '## Version: 3.0.0' });
    const { error } = await installAddon(overlapping, place.addonsPath);
    expect(error).toBe('The addon source overlaps its install folder.');
  }
});

test('finds the shipped addon in a folder or right below it', () => {
  const nowhere = join(place.folder, 'nowhere');
  expect(resolveAddonSourcePath(nowhere, nowhere)).toBeNull();
  write(join(place.folder, 'app/addons/wow-forever'), NEW);
  expect(resolveAddonSourcePath(join(place.folder, 'app'), nowhere)).toBe(
    join(place.folder, 'app/addons/wow-forever'),
  );
  vi.stubEnv('BV_ADDON_SOURCE_PATH', dirname(source));
  expect(resolveAddonSourcePath(join(place.folder, 'app'), nowhere)).toBe(source);
  vi.unstubAllEnvs();
});
