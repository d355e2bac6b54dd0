/*
 * Logs a line for each record the capture sends, keeping the latest in memory and appending them
 * to a file while a recorder is set. Each change in the recording, and its progress now and then,
 * is reported to the parent. A recording ends on request, at its size limit or on a file error,
 * and all three go through the same report, which also drops the recorder.
 */
import { appendFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { FrameRecorder } from '@/shared/capture/aion2-collector-protocol';
import type { ParentLink } from './parent-link';

const RECENT_FRAMES = 200;
const REPORT_EVERY = 20;

/** Notes the frames behind the records: the last ones always, all of them while someone records. */
export function createGameFrames(link: ParentLink) {
  let recent: string[] = [];
  let seen = 0;
  let recorder: FrameRecorder | null = null;
  let progress = { active: false, bytes: 0, frames: 0, error: null as string | null };

  function report(changes: Partial<typeof progress> & { limitReached?: boolean } = {}) {
    const { limitReached = false, ...rest } = changes;
    progress = { ...progress, ...rest };
    if (!progress.active) recorder = null;
    // The limit flag isn't kept in the progress, so it appears only in the report that ends the
    // recording.
    void link.send({ kind: 'frame-recording-status', ...progress, limitReached });
  }

  function write(line: string) {
    if (!recorder) return;
    const bytes = progress.bytes + Buffer.byteLength(line);
    // Checked before writing, so the file may reach the limit exactly but the line that would pass
    // it is left out.
    if (bytes > recorder.maxBytes) {
      report({ active: false, limitReached: true });
      return;
    }
    try {
      appendFileSync(recorder.path, line);
    } catch (error) {
      report({ active: false, error: (error as NodeJS.ErrnoException).code ?? 'write-failed' });
      return;
    }
    progress = { ...progress, bytes, frames: progress.frames + 1 };
    // Reports after frames 1, 21, 41 and so on.
    if (progress.frames % REPORT_EVERY === 1) report();
  }

  return {
    note(kind: string) {
      const line = `${JSON.stringify({ at: Date.now(), frame: seen++, kind })}\n`;
      // Keeps the last 199 lines and adds the new one, which makes 200 at most.
      recent = [...recent.slice(1 - RECENT_FRAMES), line];
      write(line);
    },

    follow(next: FrameRecorder | null) {
      if (!next) {
        if (recorder) report({ active: false });
        return;
      }
      recorder = next;
      try {
        // One recording goes on over many captures.
        if (!existsSync(next.path)) {
          writeFileSync(next.path, `${JSON.stringify(next.metadata)}\n`);
        }
        const written = readFileSync(next.path, 'utf8');
        // Leaves out the metadata line and the empty part after the final line break: metadata and
        // three frames split into five parts, which gives 3.
        const frames = written.split('\n').length - 2;
        report({ active: true, bytes: Buffer.byteLength(written), frames, error: null });
      } catch (error) {
        report({ active: false, error: (error as NodeJS.ErrnoException).code ?? 'write-failed' });
      }
    },

    recent: () => ({
      ndjson: recent.join(''),
      frames: recent.length,
      truncated: seen > recent.length,
    }),
  };
}
