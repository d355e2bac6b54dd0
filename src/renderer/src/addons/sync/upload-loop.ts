import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { refusalCode, refusalMessage } from '@/lib/error-message-utils';

export const UPLOADS_POLL_MS = 10_000;
const FIRST_RETRY_MS = 15_000;
const LONGEST_RETRY_MS = 300_000;
/** A slow line takes its time with a whole raid. */
export const UPLOAD_MS = 120_000;

/** The backend has seen an upload and won't take it, so that sending it again is no use. */
interface Refusal {
  /** By every guild, and not just this one. */
  everywhere: boolean;
  message: string;
}

interface Upload<Answer> {
  send: () => Promise<Answer>;
  /** What to say of a refusal without words of its own. */
  refused: string;
  /** Tells the bridge how it ended; an upload that isn't marked is sent again. */
  mark: (outcome: { answer: Answer } | { refusal: Refusal }) => Promise<{ ok: boolean }>;
}

export async function uploadAndMark<Answer>(upload: Upload<Answer>): Promise<void> {
  const { send, refused, mark } = upload;
  const outcome = await send().then(
    (answer) => ({ answer }),
    (cause) => {
      const code = refusalCode(cause);
      if (code !== 'BAD_REQUEST' && code !== 'FORBIDDEN') throw cause;
      const message = refusalMessage(cause) ?? refused;
      return { refusal: { everywhere: code === 'BAD_REQUEST', message } };
    },
  );
  const { ok } = await mark(outcome);
  if (!ok) throw new Error("The end of an upload couldn't be noted.");
}

interface UploadLoop<Item> {
  /** Null while nothing may be sent. */
  guildId: string | null;
  pending: readonly Item[];
  keyOf: (item: Item) => string;
  /** Whatever else may let a refused or failed upload succeed. */
  inputs?: string;
  upload: (item: Item, guildId: string) => Promise<void>;
  readAgain: () => Promise<unknown>;
  /** The items belong to one guild: a run ends when it is no longer the current one. */
  endsWithGuild?: boolean;
}

/** Sends what waits, one item after another, and tries again what didn't get through. */
export function useUploadLoop<Item>({
  guildId,
  pending,
  keyOf,
  inputs = '',
  upload,
  readAgain,
  endsWithGuild = false,
}: UploadLoop<Item>): void {
  const running = useRef(false);
  const changedMeanwhile = useRef(false);
  const failedRuns = useRef(0);
  const retryTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latestGuildId = useRef(guildId);
  const [retries, setRetries] = useState(0);
  const retry = () => setRetries((count) => count + 1);
  const pendingKey = pending.map(keyOf).join(',');

  useEffect(() => {
    latestGuildId.current = guildId;
  }, [guildId]);
  useEffect(() => () => clearTimeout(retryTimer.current), []);

  const run = useEffectEvent(async () => {
    if (running.current) {
      changedMeanwhile.current = true;
      return;
    }
    if (!guildId || pending.length === 0) return;
    running.current = true;
    changedMeanwhile.current = false;
    clearTimeout(retryTimer.current);
    const left = () => endsWithGuild && latestGuildId.current !== guildId;
    let failed = false;
    for (const item of pending) {
      if (left()) break;
      await upload(item, guildId).catch(() => {
        failed = true;
      });
    }
    running.current = false;
    // What changed since the run began wasn't in its list, and may be all that waits now.
    const looksAgain = changedMeanwhile.current;
    void readAgain().then(() => looksAgain && retry());
    if (left()) return;
    if (failed) {
      const wait = Math.min(FIRST_RETRY_MS * 2 ** failedRuns.current, LONGEST_RETRY_MS);
      failedRuns.current += 1;
      retryTimer.current = setTimeout(retry, wait);
    } else {
      failedRuns.current = 0;
    }
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these is a reason to look again
  useEffect(() => {
    void run();
  }, [pendingKey, guildId, inputs, retries]);
}
