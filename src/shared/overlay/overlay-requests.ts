import { type AppDestination, validDestination } from '../app-destination';
import { TIMER_GROUPS, type TimerGroup } from '../readings/aion2-own-timers';
import { cleanList, distinct, isFiniteNumber, isRecord } from '../value-rules';
import { type DisplayRect, isTimerGroup, OVERLAY_WIDGETS, type OverlayWidget } from './overlay';

const GRAB_LIMIT = 10_000;
export const MAX_NOTIFICATION_ID_LENGTH = 64;
const MAX_ALERT_TITLE_LENGTH = 100;
const MAX_ALERT_BODY_LENGTH = 500;

export interface WidgetPlacement {
  widget: OverlayWidget;
  /** Null while the page draws nothing. */
  rect: DisplayRect | null;
  /** Only the toolbar can hold the meter. */
  meterDocked?: boolean;
}

export interface WidgetDrag {
  widget: OverlayWidget;
  /** Where the pointer holds the window; null when it lets go. */
  grab: { x: number; y: number } | null;
}

/** An alert of the stage that the system shall show. */
export interface SystemAlert {
  /** Comes back when the player clicks the notification. */
  notificationId: string;
  title: string;
  body?: string;
  silent?: boolean;
  destination: AppDestination;
}

const isGrabOffset = (value: unknown): value is number =>
  isFiniteNumber(value) && Math.abs(value) < GRAB_LIMIT;

const widgetNamed = (value: unknown) => OVERLAY_WIDGETS.find((widget) => widget === value);

export function validRect(input: unknown): DisplayRect | null {
  if (!isRecord(input)) return null;
  const { x, y, width, height } = input;
  if (!isFiniteNumber(x) || !isFiniteNumber(y)) return null;
  return isFiniteNumber(width) && isFiniteNumber(height) ? { x, y, width, height } : null;
}

export function validPresence(input: unknown): { content: boolean } | null {
  if (!isRecord(input) || typeof input.content !== 'boolean') return null;
  return { content: input.content };
}

export function validWidgetPlacement(input: unknown): WidgetPlacement | null {
  if (!isRecord(input)) return null;
  const widget = widgetNamed(input.widget);
  if (!widget) return null;
  if (input.rect === null) return { widget, rect: null, meterDocked: false };
  const rect = validRect(input.rect);
  if (!rect || rect.width < 0 || rect.height < 0) return null;
  return { widget, rect, meterDocked: widget === 'toolbar' && input.meterDocked === true };
}

export function validWidgetDrag(input: unknown): WidgetDrag | null {
  if (!isRecord(input)) return null;
  const widget = widgetNamed(input.widget);
  if (!widget) return null;
  if (input.grab === null) return { widget, grab: null };
  if (!isRecord(input.grab)) return null;
  const { x, y } = input.grab;
  return isGrabOffset(x) && isGrabOffset(y) ? { widget, grab: { x, y } } : null;
}

export function validTimerGroups(input: unknown): TimerGroup[] | null {
  const groups = cleanList(input, TIMER_GROUPS.length, (group) =>
    isTimerGroup(group) ? group : null,
  );
  return groups && distinct(groups) ? groups : null;
}

export function validSystemAlert(input: unknown): SystemAlert | null {
  if (!isRecord(input)) return null;
  const { notificationId, title, body, silent } = input;
  const destination = validDestination(input.destination);
  if (typeof title !== 'string' || !destination) return null;
  if (typeof notificationId !== 'string' || notificationId === '') return null;
  if (notificationId.length > MAX_NOTIFICATION_ID_LENGTH) return null;
  return {
    notificationId,
    title: title.slice(0, MAX_ALERT_TITLE_LENGTH),
    body: typeof body === 'string' ? body.slice(0, MAX_ALERT_BODY_LENGTH) : '',
    ...(typeof silent === 'boolean' && { silent }),
    destination,
  };
}
