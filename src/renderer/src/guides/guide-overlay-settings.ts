import { useSyncExternalStore } from 'react';
import { isRecord } from '@/shared/value-rules';
import {
  storedRecord,
  storedText,
  storedValue,
  storePerKey,
  storeText,
  subscribeStorage,
} from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

/** How the guide that an account follows is drawn over the game. */
export interface GuideOverlaySettings {
  shown: boolean;
  /** Shows the frame and every cell, to line them up with the game's board. */
  aligning: boolean;
  /** The board the player picked; null leaves it to the guide. */
  boardId: string | null;
  /** Rings the nodes that the guide takes later, too. */
  showRemaining: boolean;
}

/** The square of the screen that the game's board covers, in pixels of the overlay's viewport. */
export interface BoardFrame {
  x: number;
  y: number;
  size: number;
}

interface Display {
  width: number;
  height: number;
}

export const MIN_FRAME_SIZE = 100;
export const MAX_FRAME_PIXELS = 20_000;

export function guideOverlaySettings(stored: unknown): GuideOverlaySettings {
  const fields = isRecord(stored) ? stored : {};
  return {
    shown: fields.shown === true,
    aligning: fields.aligning === true,
    boardId: typeof fields.boardId === 'string' ? fields.boardId : null,
    showRemaining: fields.showRemaining !== false,
  };
}

function boardFrame(stored: unknown): BoardFrame | null {
  if (!isRecord(stored)) return null;
  const { x, y, size } = stored;
  const isPixels = (value: unknown, least: number): value is number =>
    typeof value === 'number' && value >= least && value <= MAX_FRAME_PIXELS;
  return isPixels(x, 0) && isPixels(y, 0) && isPixels(size, MIN_FRAME_SIZE) ? { x, y, size } : null;
}

/** Where the game puts its board by itself. */
export function defaultBoardFrame({ width, height }: Display): BoardFrame {
  return {
    x: Math.round(height * 0.175),
    y: Math.round(height * 0.1027),
    size: Math.min(width, Math.round(height * 0.888)),
  };
}

const overlaySettings = storePerKey((key) =>
  storedRecord(key, (serialized) => guideOverlaySettings(JSON.parse(serialized ?? 'null'))),
);

export function useGuideOverlaySettings(accountId: string) {
  const store = overlaySettings(`bv-guide:overlay:${accountId}`);
  return { settings: useStore(store), change: store.change };
}

const boardFrames = storePerKey((key) =>
  storedValue(key, (serialized) => boardFrame(JSON.parse(serialized ?? 'null'))),
);

export function useBoardFrame(display: Display) {
  const size = `${Math.round(display.width)}x${Math.round(display.height)}`;
  const store = boardFrames(`bv-guide:board-frame:${size}`);
  const saved = useStore(store);
  return {
    frame: saved ?? defaultBoardFrame(display),
    /** The player has lined it up on displays of this size. */
    aligned: saved !== null,
    save: (frame: BoardFrame) => store.set(boardFrame(frame)),
    reset: () => store.set(null),
  };
}

const followedKey = (accountId: string) => `bv-guide:session:${accountId}`;

export const followedSessionId = (accountId: string) => storedText(followedKey(accountId));

/** The guide session that the account follows, as other windows choose it. */
export function useFollowedSessionId(accountId: string): string | null {
  return useSyncExternalStore(subscribeStorage, () => followedSessionId(accountId));
}

export function followSession(accountId: string, sessionId: string | null) {
  storeText(followedKey(accountId), sessionId);
}
