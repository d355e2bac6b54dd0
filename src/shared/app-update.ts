import { maybe, named, oneOf } from './readers';

export const UPDATE_CHANNELS = ['stable', 'beta'] as const;
export type UpdateChannel = (typeof UPDATE_CHANNELS)[number];

/** Why this copy of the app can't replace itself. */
export type UpdateBlocker = 'development' | 'relocate' | 'read-only';

export type UpdateState =
  | { status: 'current'; checkedAt: number | null }
  | { status: 'checking' }
  | { status: 'downloading'; version: string; percent: number }
  | { status: 'ready'; version: string }
  | { status: 'failed'; message: string; checkedAt: number }
  | { status: 'unavailable'; reason: UpdateBlocker };

export const validUpdateChannel = maybe(named('update channel', oneOf(...UPDATE_CHANNELS)));
