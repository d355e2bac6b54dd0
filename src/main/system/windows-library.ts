import { createRequire } from 'node:module';
import { join } from 'node:path';
import { app } from 'electron';

/** The packaged app carries native code beside the collector, outside its archive. */
function loadKoffi(): typeof import('koffi') {
  const neighbour = app.isPackaged
    ? join(process.resourcesPath, 'collector/aion2-collector-boot.js')
    : import.meta.url;
  return createRequire(neighbour)('koffi');
}

/** Some functions of a library of Windows, by their names. */
export function windowsLibrary<Functions extends object>(
  file: string,
  functions: Record<keyof Functions, [result: string, args: string[]]>,
): Functions {
  const library = loadKoffi().load(file);
  const signatures = Object.entries<[result: string, args: string[]]>(functions);
  const bound = signatures.map(([name, [result, args]]) => [
    name,
    library.func('__stdcall', name, result, args),
  ]);
  return Object.fromEntries(bound);
}

/** Binds on first use. Null on other systems, and where a library can't be reached. */
export function windowsOnly<Bound>(bind: () => Bound, failure: string): () => Bound | null {
  let bound: Bound | null | undefined;
  return () => {
    if (process.platform !== 'win32') return null;
    if (bound !== undefined) return bound;
    try {
      bound = bind();
    } catch (error) {
      bound = null;
      console.warn(failure, error);
    }
    return bound;
  };
}
