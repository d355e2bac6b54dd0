import { chmodSync, mkdirSync } from 'node:fs';
import { join, relative } from 'node:path';
import type { App } from 'electron';

/**
 * Chooses the folder for the app's files and its pages' storage. A folder that was already chosen
 * otherwise, for example on the command line, stays unless a profile is named.
 */
export function configureVantorRuntime(
  app: Pick<App, 'getPath' | 'setPath' | 'getName'>,
  { profile }: { profile: string | null },
): void {
  const applications = app.getPath('appData');
  const untouched = relative(join(applications, app.getName()), app.getPath('userData')) === '';
  if (profile === null && !untouched) return;
  const folder = join(applications, profile ?? '@brevane/bv-vantor');
  // For this user alone, as the browser would make it: sign-ins and fights lie in there.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  try {
    // One that is there already may be open to everybody.
    chmodSync(folder, 0o700);
  } catch {
    // Some drives know no owners.
  }
  app.setPath('userData', folder);
  app.setPath('sessionData', folder);
}
