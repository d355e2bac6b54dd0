import type { FeedOperations, OverlayState } from '@/main/overlay/overlay-state';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterSender } from '@/shared/fights/meter-details';
import { fightActive, meterHudStatus } from '@/shared/fights/meter-hud-status';
import { isTimerGroup, type OverlayWidget } from '@/shared/overlay/overlay';
import { TIMER_GROUPS } from '@/shared/readings/aion2-own-timers';
import { EMPTY_PVP_STATUS, type PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { widgetFeed } from './widget-feed';

const METER_WIDGETS = ['meter', 'hps', 'toolbar', 'fights'] as const;
const PVP_WIDGETS = ['meter', 'toolbar', 'fights'] as const;

function meterKey(status: MeterStatus) {
  const { enabled, available, encounter, party } = status;
  const members = party?.members.map(({ name, key }) => name ?? key).sort();
  return JSON.stringify([
    enabled,
    available,
    fightActive(status),
    encounter?.firstHitAt,
    party?.firstHitAt,
    party?.source,
    party?.state,
    members,
  ]);
}

const pvpKey = ({ context, current, replay }: PvpStatus) =>
  `${context?.mapId ?? ''}:${current?.id ?? ''}:${replay}`;

export function drawsMeter({ meterDocked }: OverlayState, widget: WidgetWindow): boolean {
  return widget.mayShow() && widget.visible() && (widget.id !== 'toolbar' || meterDocked);
}

/** Keeps the widgets up to date with the damage meter and with PvP. */
export function createMeterFeeds(state: OverlayState): FeedOperations {
  const draws = (widget: WidgetWindow) => drawsMeter(state, widget);
  const meterFeed = widgetFeed('aion2:meter', meterKey, draws);
  const pvpFeed = widgetFeed('aion2:pvp', pvpKey, draws);
  const timersFeed = widgetFeed(
    'aion2:own-timers',
    () => '',
    // A stack is off screen while nothing counts down, and comes back with the next timer.
    (widget) => (isTimerGroup(widget.id) ? widget.mayShow() : widget.visible()),
  );
  const toDialog = meterSender(() => meterFeed.resync(windows(['fights'])));

  const windows = (ids: readonly OverlayWidget[]) => ids.map((id) => state.widgets.get(id));

  function publishMeter(status: MeterStatus, force = false) {
    let reduced: MeterStatus | undefined;
    const forHud = () => {
      reduced ??= meterHudStatus(status);
      return reduced;
    };
    if (force) toDialog.forget();
    const payload = (widget: WidgetWindow) => {
      if (widget.id !== 'fights') return forHud();
      return toDialog.pack(state.fightsOpen && widget.visible() ? status : forHud());
    };
    meterFeed.publish(status, windows(METER_WIDGETS), payload, force);
  }

  function publishPvp(status: PvpStatus, force = false) {
    pvpFeed.publish(status, windows(PVP_WIDGETS), () => status, force);
  }

  return {
    publishMeter,
    publishPvp,
    publishOwnTimers: (timers) =>
      timersFeed.publish(timers, windows([...TIMER_GROUPS, 'fights']), () => timers),

    restoreMeter(id) {
      if (id === 'fights') toDialog.forget();
      const inMeter = METER_WIDGETS.some((widget) => widget === id);
      const inPvp = PVP_WIDGETS.some((widget) => widget === id);
      if (inMeter) meterFeed.resync(windows([id]));
      if (inPvp) pvpFeed.resync(windows([id]));
    },

    catchUpFeeds() {
      meterFeed.catchUp();
      pvpFeed.catchUp();
      timersFeed.catchUp();
    },

    clearFeeds() {
      meterFeed.clear();
      pvpFeed.clear();
      timersFeed.clear();
      publishMeter(EMPTY_METER_STATUS, true);
      publishPvp(EMPTY_PVP_STATUS, true);
    },
  };
}
