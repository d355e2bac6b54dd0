import module from 'node:module';
import { join } from 'node:path';
import { app } from 'electron';
import { configureVantorRuntime } from '@/main/app/start/vantor-runtime';

/** Newer runtimes keep compiled scripts from one start to the next. */
interface CompilingModule {
  enableCompileCache?(folder: string): unknown;
}

configureVantorRuntime(app, { profile: null });
// It holds for what is loaded from now on. In a folder for everybody, anybody could change them; on
// Windows any program of the player could, and have them run with the app's rights.
if (process.platform !== 'win32')
  (module as CompilingModule).enableCompileCache?.(join(app.getPath('userData'), 'compiled'));
const { enterApp } = await import('@/main/app/start/launch');
enterApp();
