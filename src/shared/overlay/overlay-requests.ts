import { appDestination } from '../app-destination';
import {
  boolean,
  every,
  flag,
  made,
  maybe,
  named,
  nullOr,
  number,
  oneOf,
  optional,
  or,
  type Read,
  record,
  text,
  textUpTo,
  where,
} from '../readers';
import { TIMER_GROUPS } from '../readings/aion2-own-timers';
import { distinct } from '../value-rules';
import { displayRect, OVERLAY_WIDGETS } from './overlay';

const GRAB_LIMIT = 10_000;
export const MAX_NOTIFICATION_ID_LENGTH = 64;
const MAX_ALERT_TITLE_LENGTH = 100;
const MAX_ALERT_BODY_LENGTH = 500;

const widget = oneOf(...OVERLAY_WIDGETS);

export const validRect = maybe(named('rectangle', displayRect));

export const presence = record({ content: boolean });
export const validPresence = maybe(named('presence', presence));

export const widgetPlacement = made(
  record({
    widget,
    /** Null while the page draws nothing. */
    rect: nullOr(where(displayRect, ({ width, height }) => width >= 0 && height >= 0)),
    meterDocked: flag,
  }),
  ({ widget, rect, meterDocked }) => ({
    widget,
    rect,
    /** Only the toolbar can hold the meter. */
    meterDocked: meterDocked && widget === 'toolbar' && rect !== null,
  }),
);
export type WidgetPlacement = Read<typeof widgetPlacement>;
export const validWidgetPlacement = maybe(named('widget placement', widgetPlacement));

const grabOffset = where(number, (value) => Math.abs(value) < GRAB_LIMIT);

export const widgetDrag = record({
  widget,
  /** Where the pointer holds the window; null when it lets go. */
  grab: nullOr(record({ x: grabOffset, y: grabOffset })),
});
export type WidgetDrag = Read<typeof widgetDrag>;
export const validWidgetDrag = maybe(named('widget drag', widgetDrag));

export const timerGroups = where(every(oneOf(...TIMER_GROUPS), TIMER_GROUPS.length), distinct);

const textCutAt = (length: number) => made(text, (given) => given.slice(0, length));

/** An alert of the stage that the system shall show. */
export const systemAlert = record({
  /** Comes back when the player clicks the notification. */
  notificationId: where(textUpTo(MAX_NOTIFICATION_ID_LENGTH), (id) => id !== ''),
  title: textCutAt(MAX_ALERT_TITLE_LENGTH),
  body: or(textCutAt(MAX_ALERT_BODY_LENGTH), ''),
  silent: optional(boolean),
  destination: appDestination,
});
export type SystemAlert = Read<typeof systemAlert>;
