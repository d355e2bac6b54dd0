/*
 * Runs the life of an app behind the interface of Electron's app object, from the first turn of
 * the main script to the end of the process. The start waits for that script and for another
 * process on the same data folder, then brings up the browser and announces ready. A quit closes
 * the windows, and the closing of the last one leads through #end() to exit(). Two flags,
 * #quitting and #exiting, tell the window events which stage they fall into. Paths, the instance
 * lock and process figures come from the neighbouring modules.
 */
import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { browser, onBrowserEnd, stopBrowser } from '../browser/browser';
import { isWayland } from '../browser/chromium';
import { getAppMetrics } from '../browser/process-figures';
import { pretend, shellState } from '../desktop/shell-state';
import { shellEvent } from '../pages/shell-event';
import { system } from '../system';
import { BrowserWindow, windowEvents } from '../windows/browser-window';
import { screen } from '../windows/screen';
import { appName, appPackage, argument, getPath, setPath } from './app-paths';
import { instanceLock, isRunning } from './instance-lock';
import { becomeReady, isReady } from './ready';

/**
 * Picking from Electron's own type makes the compiler reject a member whose signature drifts from
 * the real one.
 */
type RealApp = Pick<
  Electron.App,
  | 'name'
  | 'isPackaged'
  | 'quit'
  | 'exit'
  | 'relaunch'
  | 'whenReady'
  | 'isReady'
  | 'focus'
  | 'getAppPath'
  | 'getPath'
  | 'setPath'
  | 'getVersion'
  | 'getName'
  | 'setAsDefaultProtocolClient'
  | 'setAppUserModelId'
  | 'requestSingleInstanceLock'
  | 'releaseSingleInstanceLock'
  | 'getAppMetrics'
  | 'getLoginItemSettings'
  | 'setLoginItemSettings'
  | 'setAboutPanelOptions'
>;

class App extends EventEmitter implements RealApp {
  /** A packaged app finds its resources in a folder of their own. */
  readonly isPackaged = Boolean(process.env.BV_SHELL_PACKAGED);
  /**
   * A switch that is missing or empty gives an empty string. On Linux, ozone-platform is then
   * answered from the display in use, either wayland or x11.
   */
  readonly commandLine = {
    getSwitchValue(name: string) {
      const given = argument(name) ?? '';
      if (given || name !== 'ozone-platform' || process.platform !== 'linux') return given;
      return isWayland() ? 'wayland' : 'x11';
    },
  };

  /**
   * The lock has already answered the second process when this runs, so a start dropped here still
   * learns that the app is running.
   */
  readonly #lock = instanceLock(({ argv, cwd, additionalData }) => {
    const isApart = system().separatesElevated && process.env.BV_SHELL_ELEVATED;
    if (isApart && !shellState.hearsOrdinaryPrograms) return;
    this.emit('second-instance', shellEvent(), argv, cwd, additionalData);
  });
  #quitting = false;
  #exiting = false;
  readonly #started: Promise<void>;

  constructor() {
    super();
    this.#started = this.#start();
    // A failed start, such as one without BV_BROWSER, ends the process with code 1.
    this.#started.catch((error: Error) => {
      console.error(`[shell] ${error.message}`);
      process.exit(1);
    });
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
      // The first asks politely; somebody who asks again doesn't want to wait.
      process.once(signal, () => {
        // The harder handler belongs to the same signal: SIGINT twice exits with 1, but SIGTERM
        // after SIGINT only calls quit() again.
        this.quit();
        process.once(signal, () => process.exit(1));
      });
    }
    // Covers the ends that bypass exit(), such as a repeated signal. Releasing twice does no harm.
    process.on('exit', () => this.#lock.release());
    onBrowserEnd(() => this.quit());
    windowEvents.on('closed', () => {
      // Windows destroyed by exit() must not set off another round of quitting.
      if (this.#exiting || BrowserWindow.getAllWindows().length > 0) return;
      if (this.#quitting) this.#end();
      else if (this.listenerCount('window-all-closed') === 0) this.quit();
      else this.emit('window-all-closed');
    });
    windowEvents.on('stays', () => {
      this.#quitting = false;
    });
    windowEvents.on('created', (window) =>
      this.emit('browser-window-created', shellEvent(), window),
    );
    windowEvents.on('focus', (window) => this.emit('browser-window-focus', shellEvent(), window));
    windowEvents.on('blur', (window) => this.emit('browser-window-blur', shellEvent(), window));
  }

  async #start() {
    // The main script runs first: it may still choose where the data lies, or quit at once.
    await new Promise((resolve) => setImmediate(resolve));
    // A browser of its own would disturb the one of the process that it is about to find.
    while (!this.#lock.has() && (await isRunning(getPath('userData')))) {
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
    const chromium = await browser();
    screen.setScreens(chromium.screens);
    // Must come before the event, since listeners may call what needReady() guards. They run
    // before whenReady() resolves, and an error thrown by one makes the start fail.
    becomeReady();
    this.emit('ready', shellEvent(), {});
  }

  get name() {
    return appName.value;
  }

  set name(name: string) {
    // Also moves the default userData folder, unless an argument or setPath() has fixed it.
    appName.value = name;
  }

  getName() {
    return this.name;
  }

  whenReady() {
    return this.#started;
  }

  isReady() {
    return isReady();
  }

  quit() {
    if (this.#quitting) return;
    const request = shellEvent();
    this.emit('before-quit', request);
    // A listener may have called quit() itself, and that inner call has then already closed the
    // windows.
    if (request.defaultPrevented || this.#quitting) return;
    this.#quitting = true;
    // The last of them to close goes on with it, and any of them may call it off.
    const windows = BrowserWindow.getAllWindows();
    for (const window of windows) window.close();
    // Without windows no closed event will come to carry the quit on. The count was taken before
    // closing, so #end() isn't called here as well when windows close at once.
    if (windows.length === 0) this.#end();
  }

  #end() {
    const last = shellEvent();
    this.emit('will-quit', last);
    // A prevented will-quit leaves the app running without windows, and a later quit() starts from
    // the beginning.
    if (last.defaultPrevented) this.#quitting = false;
    else this.exit();
  }

  exit(code = 0) {
    if (this.#exiting) return;
    // Set before the windows go, as their closed events check it. Neither before-quit nor
    // will-quit is sent on this path.
    this.#exiting = true;
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
    this.emit('quit', shellEvent(), code);
    this.#lock.release();
    void stopBrowser().finally(() => process.exit(code));
  }

  relaunch({ args, execPath }: Electron.RelaunchOptions = {}) {
    // Nothing starts until this process exits. The constructor's exit handler was registered
    // earlier, so the lock is free by then. Given args replace the script path too.
    process.once('exit', () => {
      const rest = args ?? process.argv.slice(1);
      spawn(execPath ?? process.execPath, [...process.execArgv, ...rest], {
        detached: true,
        stdio: 'ignore',
      }).unref();
    });
  }

  focus(_options?: Electron.FocusOptions) {
    BrowserWindow.getAllWindows()[0]?.focus();
  }

  getAppPath() {
    return appPackage.folder;
  }

  getPath(name: string) {
    return getPath(name);
  }

  setPath(name: string, path: string) {
    setPath(name, path);
  }

  getVersion() {
    return appPackage.version;
  }

  setAsDefaultProtocolClient(protocol: string, _path?: string, _args?: string[]) {
    pretend(`the system's links to ${protocol}://`);
    return true;
  }

  setAppUserModelId(_id: string) {}

  requestSingleInstanceLock(additionalData?: Record<string, unknown>) {
    // Once the lock is held, this returns true whatever the path has become. The additional data
    // travels as JSON.
    return this.#lock.request(this.getPath('userData'), additionalData);
  }

  releaseSingleInstanceLock() {
    this.#lock.release();
  }

  getAppMetrics() {
    return getAppMetrics();
  }

  getLoginItemSettings(_options?: Electron.LoginItemSettingsOptions): Electron.LoginItemSettings {
    const item = shellState.loginItem;
    const openAtLogin = item?.openAtLogin ?? false;
    return {
      openAtLogin,
      wasOpenedAtLogin: false,
      status: openAtLogin ? 'enabled' : 'not-registered',
      executableWillLaunchAtLogin: openAtLogin,
      launchItems: openAtLogin
        ? [
            {
              name: item?.name ?? this.name,
              path: item?.path ?? process.execPath,
              args: item?.args ?? [],
              scope: 'user',
              enabled: item?.enabled ?? true,
            },
          ]
        : [],
    };
  }

  setLoginItemSettings(settings: Electron.Settings) {
    pretend('the start at login');
    shellState.loginItem = settings;
  }

  setAboutPanelOptions(_options: Electron.AboutPanelOptionsOptions) {}
}

/**
 * Creating the instance begins the start, so importing this module is enough to launch the
 * browser.
 */
export const app = new App();
