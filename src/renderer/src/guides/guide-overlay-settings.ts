import { useSyncExternalStore } from 'react';
import {
  boolean,
  flag,
  forgiving,
  json,
  maybe,
  number,
  or,
  type Read,
  record,
  text,
  where,
} from '@/shared/readers';
import { savedSize } from '../hud/hud-geometry';
import { useCurrentViewport } from '../hud/overlay-state';
import {
  storedRecord,
  storedText,
  storedValue,
  storePerKey,
  storeText,
  subscribeStorage,
} from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

interface Display {
  width: number;
  height: number;
}

export const MIN_FRAME_SIZE = 100;
export const MAX_FRAME_PIXELS = 20_000;

/** How the guide that an account follows is drawn over the game. */
export const guideOverlaySettings = forgiving({
  shown: flag,
  /** Shows the frame and every cell, to line them up with the game's board. */
  aligning: flag,
  /** The board the player picked; null leaves it to the guide. */
  boardId: maybe(text),
  /** Rings the nodes that the guide takes later, too. */
  showRemaining: or(boolean, true),
});
export type GuideOverlaySettings = Read<typeof guideOverlaySettings>;

const pixels = (least: number) =>
  where(number, (value) => value >= least && value <= MAX_FRAME_PIXELS);

/** The square of the screen that the game's board covers, in pixels of the overlay's viewport. */
const frame = record({ x: pixels(0), y: pixels(0), size: pixels(MIN_FRAME_SIZE) });
export type BoardFrame = Read<typeof frame>;
const boardFrame = maybe(frame);

/** Where the game puts its board by itself. */
export function defaultBoardFrame({ width, height }: Display): BoardFrame {
  return {
    x: Math.round(height * 0.175),
    y: Math.round(height * 0.1027),
    size: Math.min(width, Math.round(height * 0.888)),
  };
}

const overlaySettings = storePerKey((key) => storedRecord(key, json(guideOverlaySettings)));

export function useGuideOverlaySettings(accountId: string) {
  const store = overlaySettings(`bv-guide:overlay:${accountId}`);
  return { settings: useStore(store), change: store.change };
}

const boardFrames = storePerKey((key) => storedValue(key, json(boardFrame)));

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

const gameDisplay = storedValue('bv-guide:game-display', json(maybe(savedSize)));

/** Tells the other windows where the path is drawn: they may lie on displays of another size. */
export const tellGameDisplay = ({ width, height }: Display) => gameDisplay.set({ width, height });

/** The display that the game's board is on, as far as it is known. */
export function useGameDisplay(): Display {
  const own = useCurrentViewport();
  return useStore(gameDisplay) ?? own;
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
