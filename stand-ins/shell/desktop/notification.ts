/*
 * Lists the app's notifications in shellState and logs them instead of showing them on the
 * desktop. show adds a record whose click and close lead back to this object, so whoever reads the
 * list can act as the user; close takes the record out again.
 */
import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { needReady } from '../app/ready';
import { shellEvent } from '../pages/shell-event';
import { pretend, type ShownNotification, shellState } from './shell-state';

type RealNotification = Pick<Electron.Notification, 'show' | 'close' | 'title' | 'body' | 'silent'>;

/** How many shown notifications are remembered. */
const KEPT = 100;

let lastId = 0;

export class Notification extends EventEmitter implements RealNotification {
  static isSupported = () => true;

  title: string;
  body: string;
  silent: boolean;
  #shown: ShownNotification | null = null;

  constructor({
    title = '',
    body = '',
    silent = false,
  }: Electron.NotificationConstructorOptions = {}) {
    super();
    needReady('Cannot create Notification');
    this.title = title;
    this.body = body;
    this.silent = silent;
  }

  show() {
    pretend('notifications of the system, which are listed here');
    console.log(`[shell] notification: ${this.title} | ${this.body}`);
    this.#shown = {
      id: ++lastId,
      title: this.title,
      body: this.body,
      silent: this.silent,
      click: () => void this.emit('click', shellEvent()),
      close: () => this.close(),
    };
    // Keeps the newest 100: one more pushes out the oldest, without a close event for it.
    shellState.notifications = [...shellState.notifications, this.#shown].slice(-KEPT);
    this.emit('show', shellEvent());
  }

  close() {
    // Closing before show, or a second time, does nothing and emits no event.
    if (!this.#shown) return;
    shellState.notifications = shellState.notifications.filter((shown) => shown !== this.#shown);
    this.#shown = null;
    this.emit('close', shellEvent());
  }
}
