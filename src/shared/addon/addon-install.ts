export interface AddonInstallResult {
  ok: boolean;
  installedPath: string | null;
  version: string | null;
  /** How many Lua files and tables of contents were installed. */
  fileCount: number;
  error: string | null;
}

export interface InstalledAddon {
  installed: boolean;
  version: string | null;
  path: string | null;
  /** The version that was replaced just now, if the installed one was out of date. */
  updatedFrom: string | null;
}
