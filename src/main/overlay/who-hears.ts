import type { PushChannel } from '@/shared/channels';
import type { OverlayWindow } from '@/shared/channels/channel';
import { TIMER_GROUPS } from '@/shared/readings/aion2-own-timers';

/** The windows that show fights, guides and what has to be set up for them. */
const WIDGETS: readonly OverlayWindow[] = ['meter', 'toolbar', 'fights'];

const OTHERS: Partial<Record<PushChannel, readonly OverlayWindow[]>> = {
  // The stage takes the guide's path away when a fight begins.
  'aion2:meter': [...WIDGETS, 'hps', 'stage'],
  'aion2:own-timers': [...TIMER_GROUPS, 'fights'],
  'aion2:hidden-cube': ['stage'],
  'aion2:field-boss-map': [...WIDGETS, 'stage'],
  'guide:character-observation': [...WIDGETS, 'stage'],
  'guide:preview': ['stage'],
  'overlay:alert-opened': ['stage'],
  'overlay:tools-state': ['toolbar', 'tools'],
  'overlay:tools-host': ['toolbar', 'tools'],
};

/** Which of the overlay's windows hear what. */
export const hearers = (channel: PushChannel) => OTHERS[channel] ?? WIDGETS;
