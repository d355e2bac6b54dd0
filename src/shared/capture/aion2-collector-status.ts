export type CollectorError =
  'start-failed' | 'startup-timeout' | 'invalid-message' | 'process-error' | 'process-exit';

/** How the process that reads the game's traffic is doing. */
export interface CollectorStatus {
  phase: 'stopped' | 'starting' | 'ready' | 'failed';
  /** What it captures: a traffic sample, or the fights of a running game. */
  capture: 'not-started' | 'preparing' | 'sampling' | 'sampled' | 'failed';
  /** What the last collector that started was made for. */
  platform: string | null;
  arch: string | null;
  error: CollectorError | null;
}

export const STOPPED_COLLECTOR: CollectorStatus = {
  phase: 'stopped',
  capture: 'not-started',
  platform: null,
  arch: null,
  error: null,
};
