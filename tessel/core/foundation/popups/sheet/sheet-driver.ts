import { on } from '../../kernel/events';
import type { Cleanup } from '../../kernel/types';
import type { MachineConfig, SnapReason } from '../../motion/machine';
import type { PhysicalSide } from '../../platform/sides';
import { setStyle } from '../../platform/style';

interface SettleMotion {
  type: 'settle';
  /** The extent after so many ms. */
  extentAt(elapsed: number): number;
  startTime: number;
  duration: number;
}

interface TimelineMotion {
  type: 'timeline';
  timeline: AnimationTimeline;
  /** The extent at a progress from 0 to 1. */
  extentAt(progress: number): number;
}

export type SheetMotion = SettleMotion | TimelineMotion;

/** What a driver is given. Readers are asked anew each time. */
export interface DriverOptions {
  sheet: HTMLElement;
  host: HTMLElement;
  side(): PhysicalSide;
  config(): MachineConfig;
  /** The sheet's size along its axis, in px. */
  size(): number;
  /** The extent at which a closed sheet is drawn. */
  closedExtent(): number;
  reducedMotion(): boolean;
  /** Whether a target belongs to this sheet and to none inside of it. */
  owns(target: EventTarget | null): boolean;
  canMouseDrag(target: Element): boolean;
  /** Whether the page behind stays usable while the sheet rests at a point. */
  isInteractive(id: string): boolean;
  onSnap(id: string, reason: SnapReason, event?: Event): void;
  /** Null: it rests closed. */
  onRest(id: string | null): void;
  onDismiss(event?: Event): void;
  onDismissAttempt(event?: Event): void;
  onDragChange(dragging: boolean): void;
  /** The sheet was drawn outside of an animation. */
  onFrame(extent: number): void;
  onMotion(motion: SheetMotion): void;
  /** The animation that opens the sheet starts at another time. */
  onMotionStart(time: number): void;
}

/** Moves a sheet, with the user's hand or by itself. */
export interface SheetDriver {
  open(id: string, animate: boolean): void;
  close(): void;
  snapTo(id: string, reason: SnapReason): void;
  /** Shows that the sheet stays. */
  nudge(): void;
  /** Its sizes have changed. `fallback` is the point to take when the present one is gone. */
  relayout(immediate: boolean, fallback?: string): void;
  /** The point that the sheet rests at or moves to. */
  target(): string | null;
  isMoving(): boolean;
  destroy(): void;
}

/** How long an opening may wait for its first frame, in ms. */
export const OPEN_HOLD = 1000;

/** The first frame after a sheet was put into the page often comes late, and would be skipped. */
export function afterFirstFrame(view: Window, start: (time: number) => void) {
  view.requestAnimationFrame(() => view.requestAnimationFrame(start));
}

/** A sheet at the bottom has room for a shadow, and for a spring that swings beyond its end. */
export function closedExtentFor(side: PhysicalSide) {
  return side === 'bottom' ? -120 : -32;
}

/** For browsers that can't be given the motion as an easing. */
export function sampleTranslate(
  { extentAt, duration }: Pick<SettleMotion, 'extentAt' | 'duration'>,
  translate: (extent: number) => string,
): { translate: string }[] {
  const times: number[] = [];
  for (let frame = 0; (frame * 1000) / 60 < duration; frame++) times.push((frame * 1000) / 60);
  return [...times, duration].map((time) => ({ translate: translate(extentAt(time)) }));
}

/** Hears of a touch whose element has left the page, which then takes its events along. */
export function followOrphan(start: TouchEvent, heard: (event: TouchEvent) => void): Cleanup {
  const [touched] = start.composedPath() as [Element];
  const stops = (['touchmove', 'touchend', 'touchcancel'] as const).map((type) =>
    on(touched, type, (event) => {
      if (!touched.isConnected) heard(event);
    }),
  );
  return () => {
    for (const stop of stops) stop();
  };
}

export function setStyles(el: HTMLElement, styles: Readonly<Record<string, string>>): Cleanup {
  const restores = Object.entries(styles).map(([name, value]) => setStyle(el, name, value));
  return () => {
    for (const restore of restores) restore();
  };
}
