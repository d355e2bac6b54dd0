import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { CAPTURE_HELPER } from '@/main/capture/aion2-linux-capture';

const PROJECT = join(import.meta.dirname, '../..');

export function appRootDir(): string {
  return app.isPackaged ? join(process.resourcesPath, 'app.asar.unpacked') : PROJECT;
}

export function addonResourcesDir(): string {
  return app.isPackaged ? process.resourcesPath : join(PROJECT, 'resources');
}

/** The capture program that ships with the app for Linux; null in a build without it. */
export function shippedCaptureProgram(): string | null {
  const folder = app.isPackaged
    ? join(process.resourcesPath, 'collector/linux')
    : join(PROJECT, 'linux-capture/out');
  const program = join(folder, 'bv-capture');
  return existsSync(program) ? program : null;
}

/** Where the capture program lies once it is installed. A developer may have one somewhere else. */
export function captureHelper(): string {
  return (!app.isPackaged && process.env.BV_CAPTURE_HELPER) || CAPTURE_HELPER;
}
