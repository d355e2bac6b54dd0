import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { release } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { writeFileAtomically } from '@/main/system/write-file-atomically';
import { buildSettings } from '@/shared/build-settings';
import { isRecord } from '@/shared/value-rules';

const STATE_FILE_NAME = 'usage-analytics.json';
const BATCH_SIZE = 20;
const FLUSH_INTERVAL_MS = 60_000;
const FIRST_FLUSH_DELAY_MS = 20_000;
const STILL_RUNNING_INTERVAL_MS = 86_400_000;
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
  lastVersion: string | null;
  userId: string | null;
  sharing: boolean;
}

/** What an event tells about the person behind it. */
interface Person {
  set: Properties;
  /** Only counts where the person has no such property yet. */
  setOnce?: Properties;
}

let state: UsageState | null = null;
let queue: UsageEvent[] = [];
/** The batch that is under way; it comes back when it doesn't arrive. */
let sending: UsageEvent[] | null = null;
let saveWaits = false;
let saveFailed = false;

const stateFile = () => join(app.getPath('userData'), STATE_FILE_NAME);

function platformName() {
  const names: Partial<Record<NodeJS.Platform, string>> = { win32: 'windows', darwin: 'mac' };
  return names[process.platform] ?? process.platform;
}

/** The state file's text: empty when there is none, null when it can't be read right now. */
function storedText(): string | null {
  try {
    return readFileSync(stateFile(), 'utf8');
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? '' : null;
  }
}

function readStoredUsage(text: string): (UsageState & { pending: UsageEvent[] }) | null {
  let stored: unknown;
  try {
    stored = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isRecord(stored) || typeof stored.installationId !== 'string') return null;
  const { installationId, lastVersion, userId, sharing, pending } = stored;
  return {
    installationId,
    lastVersion: typeof lastVersion === 'string' ? lastVersion : null,
    userId: typeof userId === 'string' ? userId : null,
    sharing: sharing !== false,
    pending: Array.isArray(pending) ? pending.slice(-MAX_PENDING) : [],
  };
}

/** Nobody who turned the sharing off may find it on again because the file was damaged. */
function mayShare(text: string | null) {
  return text !== null && !/"sharing"\s*:\s*false/.test(text);
}

function save(pending: readonly UsageEvent[] = []) {
  writeFileAtomically(stateFile(), JSON.stringify({ ...state, pending }));
}

/** Answers whether the state is on disk now. */
function saveNow() {
  saveWaits = false;
  try {
    save();
    saveFailed = false;
  } catch (error) {
    saveFailed = true;
    console.warn('[usage] save failed', error);
  }
  return !saveFailed;
}

function saveSoon() {
  if (saveWaits) return;
  saveWaits = true;
  setImmediate(() => {
    if (saveWaits) saveNow();
  });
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
  if (!state?.sharing) return;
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
  if (!state || state.userId === userId) return;
  state.userId = userId;
  saveSoon();
  if (userId === null || !state.sharing) return;
  const properties = { $anon_distinct_id: state.installationId, $set: personProperties() };
  queue.push(usageEvent('$identify', userId, properties));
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
  if (sending || queue.length === 0 || !state?.sharing) return;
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
  return state?.sharing ?? true;
}

/** Fails when the choice may not outlive this run; until then nothing is shared. */
export function setUsageSharing(sharing: boolean): boolean {
  if (!state) return sharing;
  state.sharing = sharing;
  if (!sharing) {
    queue = [];
    // The batch under way must not come back either.
    if (sending) sending = [];
  }
  // Not later: who gets an answer relies on it, whatever happens to the app next.
  if (saveNow()) return sharing;
  state.sharing = false;
  throw new Error('Your choice could not be saved.');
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
  app.on('before-quit', report);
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
    save(state?.sharing ? unsent() : []);
  } catch (error) {
    console.warn('[usage] could not keep unsent events', error);
  }
}

export function startUsageAnalytics(): void {
  // The shell makes this folder in the first run.
  const ranBefore = existsSync(join(app.getPath('userData'), 'Partitions'));
  const text = storedText();
  const stored = readStoredUsage(text ?? '');
  const { pending, ...known } = stored ?? {
    installationId: randomUUID(),
    lastVersion: null,
    userId: null,
    sharing: mayShare(text),
    pending: [],
  };
  state = known;
  queue = known.sharing ? pending : [];
  recordStart(known.lastVersion, !stored && !ranBefore);
  state.lastVersion = app.getVersion();
  saveSoon();

  setTimeout(flushUsage, FIRST_FLUSH_DELAY_MS);
  setInterval(() => {
    // A virus scanner may have had the file open for a moment.
    if (saveFailed) saveNow();
    void flushUsage();
  }, FLUSH_INTERVAL_MS);
  setInterval(
    () =>
      recordUsage('desktop_app_opened', { reason: 'still_running' }, { set: personProperties() }),
    STILL_RUNNING_INTERVAL_MS,
  );
  app.on('will-quit', keepUnsent);
}
