import { join } from 'node:path';
import { app } from 'electron';

/** Where a file of the app lies. Asked for late: the folder is chosen during start-up. */
export function inUserData(fileName: string): () => string {
  return () => join(app.getPath('userData'), fileName);
}
