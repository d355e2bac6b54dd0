import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { release } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { inUserData } from '@/main/system/in-user-data';
import { keptFile } from '@/main/system/kept-file';
import { onShutdown } from '@/main/system/shutdown';
import { buildSettings } from '@/shared/build-settings';
import { DAY_MS } from '@/shared/clock';
import { isRecord } from '@/shared/value-rules';

const STATE_FILE_NAME = 'usage-analytics.json';
const BATCH_SIZE = 20;
const FLUSH_INTERVAL_MS = 60_000;
const FIRST_FLUSH_DELAY_MS = 20_000;
const STILL_RUNNING_INTERVAL_MS = DAY_MS;
const MAX_PENDING = 500;
const SEND_TIMEOUT_MS = 10_000;
const WINDOW_SAMPLE_MS = 60_000;
const WINDOW_REPORT_MINUTES = 30;

type Properties = Record<string, unknown>;

interface UsageEvent {
  event: string;
  distinct_id: string;
  properties: Properties;
  timestamp: string;
  uuid: string;
}

interface UsageState {
  installationId: string;
  /** Null in an installation's first run. */
  lastVersion: string | null;
  userId: string | null;
  sharing: boolean;
  /** What the last run didn't get to send. */
  pending: readonly UsageEvent[];
}

/** What an event tells about the person behind it. */
interface Person {
  set: Properties;
  /** Only counts where the person has no such property yet. */
  setOnce?: Properties;
}

const file = keptFile(inUserData(STATE_FILE_NAME), usageState, {
  failure: '[usage] save failed',
  replaceable: true,
  // Nobody who turned the sharing off may find it on again because the file was damaged.
  salvage: (text) => usageState({ sharing: !/"sharing"\s*:\s*false/.test(text) }),
});
let started = false;
let queue: UsageEvent[] = [];
/** The batch that is under way; it comes back when it doesn't arrive. */
let sending: UsageEvent[] | null = null;

function platformName() {
  const names: Partial<Record<NodeJS.Platform, string>> = { win32: 'windows', darwin: 'mac' };
  return names[process.platform] ?? process.platform;
}

function usageState(stored: unknown): UsageState {
  const { installationId, lastVersion, userId, sharing, pending } = isRecord(stored) ? stored : {};
  const known = typeof installationId === 'string';
  return {
    installationId: known ? installationId : randomUUID(),
    lastVersion: known && typeof lastVersion === 'string' ? lastVersion : null,
    userId: known && typeof userId === 'string' ? userId : null,
    sharing: sharing !== false,
    pending: known && Array.isArray(pending) ? pending.slice(-MAX_PENDING) : [],
  };
}

/** What this run may tell about, or null while nobody knows whether it may. */
function shared() {
  const state = started ? file.known() : null;
  return state?.sharing ? state : null;
}

function personProperties(): Properties {
  return {
    desktop_app_version: app.getVersion(),
    desktop_app_platform: platformName(),
    desktop_app_last_seen_at: new Date().toISOString(),
  };
}

function usageEvent(event: string, distinctId: string, properties: Properties): UsageEvent {
  return {
    event,
    distinct_id: distinctId,
    properties,
    timestamp: new Date().toISOString(),
    uuid: randomUUID(),
  };
}

export function recordUsage(event: string, own: Properties = {}, person?: Person): void {
  const state = shared();
  if (!state) return;
  const { installationId, userId } = state;
  if (!app.isPackaged) console.info('[usage]', event, own);
  queue.push(
    usageEvent(event, userId ?? installationId, {
      ...own,
      event_version: 1,
      source: 'desktop_app',
      app_version: app.getVersion(),
      platform: platformName(),
      arch: process.arch,
      os_version: release(),
      installation_id: installationId,
      $lib: 'brevane-desktop',
      ...(person && { $set: person.set }),
      ...(person?.setOnce && { $set_once: person.setOnce }),
    }),
  );
  queue = queue.slice(-MAX_PENDING);
  if (queue.length >= BATCH_SIZE) void flushUsage();
}

export function recordScreen(screen: string): void {
  recordUsage('desktop_app_screen_opened', { screen });
}

export function recordFeatureUse(
  { feature, action }: { feature: string; action: string },
  details: object = {},
): void {
  const feature_action = `${feature} ${action}`;
  recordUsage('desktop_app_feature_used', { feature, action, ...details, feature_action });
}

/** Links this installation to the account that uses it, or to none. */
export function identifyUsageUser(userId: string | null): void {
  if (!started) return;
  file.whenKnown((state) => {
    if (state.userId === userId) return;
    file.change((now) => ({ ...now, userId }));
    if (userId === null || !state.sharing) return;
    const properties = { $anon_distinct_id: state.installationId, $set: personProperties() };
    queue.push(usageEvent('$identify', userId, properties));
  });
}

async function send(batch: readonly UsageEvent[]) {
  const { analyticsOrigin, analyticsKey } = buildSettings;
  const response = await fetch(`${analyticsOrigin.replace(/\/$/, '')}/batch/`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ api_key: analyticsKey, batch }),
    signal: AbortSignal.timeout(SEND_TIMEOUT_MS),
  });
  await response.body?.cancel();
  if (response.status >= 500) throw new Error(`HTTP ${response.status}`);
}

/** The batch under way counts as unsent until it has arrived. */
function unsent() {
  return [...(sending ?? []), ...queue].slice(-MAX_PENDING);
}

/** Sends what has gathered. What doesn't arrive goes with the next batch. */
export async function flushUsage(): Promise<void> {
  if (sending || queue.length === 0 || !shared()) return;
  sending = queue;
  queue = [];
  try {
    await send(sending);
  } catch (error) {
    console.warn('[usage] send failed, retrying later', error);
    queue = unsent();
  }
  sending = null;
}

export function usageSharing(): boolean {
  return !started || shared() !== null;
}

/** Fails when the choice may not outlive this run; until then nothing is shared. */
export function setUsageSharing(sharing: boolean): boolean {
  if (!started) return sharing;
  const choose = (state: UsageState) => ({ ...state, sharing });
  if (!sharing) {
    queue = [];
    // The batch under way must not come back either.
    if (sending) sending = [];
  }
  try {
    file.commit(choose);
  } catch (error) {
    if (!sharing) file.change(choose);
    throw new Error('Your choice could not be saved.', { cause: error });
  }
  return sharing;
}

/** Counts the minutes that the main window is open, seen and used. */
export function followWindowTime(probe: () => { visible: boolean; focused: boolean }): void {
  let minutes = { running: 0, visible: 0, focused: 0 };
  const report = () => {
    const { running, visible, focused } = minutes;
    minutes = { running: 0, visible: 0, focused: 0 };
    if (running === 0) return;
    recordUsage('desktop_app_window_time', {
      running_minutes: running,
      visible_minutes: visible,
      focused_minutes: focused,
    });
  };
  setInterval(() => {
    const { visible, focused } = probe();
    minutes.running++;
    if (visible) minutes.visible++;
    if (visible && focused) minutes.focused++;
    if (minutes.running >= WINDOW_REPORT_MINUTES) report();
  }, WINDOW_SAMPLE_MS);
  onShutdown(report);
}

function recordStart(previousVersion: string | null, firstRun: boolean) {
  const version = app.getVersion();
  const set = personProperties();
  const person = { set, setOnce: { desktop_app_first_seen_at: set.desktop_app_last_seen_at } };
  if (firstRun) recordUsage('desktop_app_installed', {}, person);
  else if (previousVersion !== version) {
    const versions = { from_version: previousVersion, to_version: version };
    recordUsage('desktop_app_updated', versions, person);
  }
  recordUsage('desktop_app_opened', { reason: 'launch' }, person);
}

function keepUnsent() {
  try {
    file.commit((state) => ({ ...state, pending: state.sharing ? unsent() : [] }));
  } catch (error) {
    console.warn('[usage] could not keep unsent events', error);
  }
}

export function startUsageAnalytics(): void {
  // The shell makes this folder in the first run.
  const ranBefore = existsSync(join(app.getPath('userData'), 'Partitions'));
  started = true;
  file.whenKnown(({ sharing, pending, lastVersion }) => {
    queue = sharing ? [...pending] : [];
    recordStart(lastVersion, lastVersion === null && !ranBefore);
    // The first window doesn't wait for the disk.
    setImmediate(() =>
      file.change((state) => ({ ...state, lastVersion: app.getVersion(), pending: [] })),
    );
  });

  setTimeout(flushUsage, FIRST_FLUSH_DELAY_MS);
  setInterval(flushUsage, FLUSH_INTERVAL_MS);
  setInterval(
    () =>
      recordUsage('desktop_app_opened', { reason: 'still_running' }, { set: personProperties() }),
    STILL_RUNNING_INTERVAL_MS,
  );
  onShutdown(({ final }) => {
    if (final) keepUnsent();
  });
}
