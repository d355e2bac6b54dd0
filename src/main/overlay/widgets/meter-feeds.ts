import type { FactStore } from '@/main/overlay/facts';
import { screenPlan } from '@/main/overlay/screen-plan';
import { hearers } from '@/main/overlay/who-hears';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import type { PushChannel } from '@/shared/channels';
import type { OverlayWindow } from '@/shared/channels/channel';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterSender } from '@/shared/fights/meter-details';
import { fightActive, meterHudStatus } from '@/shared/fights/meter-hud-status';
import { isTimerGroup } from '@/shared/overlay/overlay';
import type { OwnTimers } from '@/shared/readings/aion2-own-timers';
import { EMPTY_PVP_STATUS, type PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { widgetFeed } from './widget-feed';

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

type Hearer = NonNullable<ReturnType<OverlayWindows['get']>>;

/** Keeps the windows up to date with the damage meter, with PvP and with the player's timers. */
export function createMeterFeeds(facts: FactStore, windows: Pick<OverlayWindows, 'get'>) {
  /** The stage only needs to know when a fight begins, and the toolbar may not hold the meter. */
  function draws(window: Hearer) {
    if (window.id === 'stage' || (window.id === 'toolbar' && !facts.now().meterDocked))
      return false;
    return window.visible();
  }
  const meterFeed = widgetFeed<'aion2:meter', Hearer, MeterStatus>('aion2:meter', meterKey, draws);
  const pvpFeed = widgetFeed<'aion2:pvp', Hearer>('aion2:pvp', pvpKey, draws);
  const timersFeed = widgetFeed<'aion2:own-timers', Hearer>(
    'aion2:own-timers',
    () => '',
    // A stack is off screen while nothing counts down, and comes back with the next timer.
    (window) =>
      isTimerGroup(window.id)
        ? screenPlan(facts.now()).allowed.includes(window.id)
        : window.visible(),
  );
  const toDialog = meterSender(() => meterFeed.resync([windows.get('fights')]));

  const to = (channel: PushChannel) => hearers(channel).map((name) => windows.get(name));

  function publishMeter(status: MeterStatus, force = false) {
    let reduced: MeterStatus | undefined;
    const forHud = () => {
      reduced ??= meterHudStatus(status);
      return reduced;
    };
    if (force) toDialog.forget();
    const payload = (window: Hearer) => {
      if (window.id !== 'fights') return forHud();
      return toDialog.pack(facts.now().dialogOpen && window.visible() ? status : forHud());
    };
    meterFeed.publish(status, to('aion2:meter'), payload, force);
  }

  function publishPvp(status: PvpStatus, force = false) {
    pvpFeed.publish(status, to('aion2:pvp'), () => status, force);
  }

  return {
    publishMeter,
    publishPvp,

    publishOwnTimers(timers: OwnTimers | null): void {
      timersFeed.publish(timers, to('aion2:own-timers'), () => timers);
    },

    /** Sends a window the latest figures whether it draws them or not. */
    restore(name: OverlayWindow): void {
      if (name === 'fights') toDialog.forget();
      if (hearers('aion2:meter').includes(name)) meterFeed.resync([windows.get(name)]);
      if (hearers('aion2:pvp').includes(name)) pvpFeed.resync([windows.get(name)]);
    },

    /** Sends the latest figures to the windows that draw them only now. */
    catchUp(): void {
      meterFeed.catchUp();
      pvpFeed.catchUp();
      timersFeed.catchUp();
    },

    /** Another account: forgets the figures and tells the windows that there are none. */
    clear(): void {
      meterFeed.clear();
      pvpFeed.clear();
      timersFeed.clear();
      publishMeter(EMPTY_METER_STATUS, true);
      publishPvp(EMPTY_PVP_STATUS, true);
    },
  };
}
