/** The WoW Forever client that the app works with, and the folder of its addons. */
export interface AddonInstallLocation {
  found: boolean;
  path: string | null;
  /** Need not exist yet: installing creates it. */
  addonsPath: string | null;
}

export const MISSING_INSTALL: AddonInstallLocation = { found: false, path: null, addonsPath: null };
