import type { Channels } from '@/main/system/handle';
import { hudMeterReading } from '@/shared/capture/aion2-diagnostics';

const SHORTEST_GAP_MS = 1000;

export interface HudReadingOptions {
  signedIn(): boolean;
  log(event: string, fields: Record<string, unknown>): void;
  now?(): number;
}

/** Notes in the support log what the meters showed, to compare a player's report with. */
export function registerHudReadingChannel({ receive }: Channels, options: HudReadingOptions) {
  // Not the time of day: a clock that is set back must not silence a window.
  const { signedIn, log, now = () => performance.now() } = options;
  const acceptedAt = new Map<number, number>();
  receive('aion2:hud-reading', ({ sender }, value) => {
    const reading = signedIn() ? hudMeterReading(value) : null;
    if (!reading) return;
    const receivedAt = now();
    const last = acceptedAt.get(sender.id);
    if (last !== undefined && receivedAt - last < SHORTEST_GAP_MS) return;
    acceptedAt.set(sender.id, receivedAt);
    log('hud-reading', { ...reading });
  });
}
