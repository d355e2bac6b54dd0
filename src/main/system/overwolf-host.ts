import { app, type BrowserWindow } from 'electron';

/** The packages of the host, each there once it is ready. */
export interface HostPackages {
  on(
    event: 'ready' | 'failed-to-initialize',
    listener: (event: object, ...details: unknown[]) => void,
  ): unknown;
  gep?: unknown;
  overlay?: unknown;
}

interface AdPrivacyWindow {
  tab: 'purposes' | 'vendors';
  backgroundColor: string;
  preLoaderSpinnerColor: string;
  parent?: BrowserWindow;
  modal?: boolean;
}

/** What the app can ask of the program that runs it for most players on Windows. */
interface OverwolfHost {
  packages?: HostPackages;
  isCMPRequired?(): Promise<boolean>;
  openAdPrivacySettingsWindow?(options: AdPrivacyWindow): Promise<unknown>;
}

/** Undefined wherever the app runs without it. */
export function overwolfHost(): OverwolfHost | undefined {
  return (app as { overwolf?: OverwolfHost }).overwolf;
}

export function hostPackages(): HostPackages | undefined {
  return process.platform === 'win32' ? overwolfHost()?.packages : undefined;
}
