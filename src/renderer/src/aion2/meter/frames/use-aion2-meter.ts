import { useCallback, useEffect, useRef, useState } from 'react';
import type { VantorBridge } from '@/bridge/api';
import { withHeldDetail } from '@/shared/aion2-combat/held-detail';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { fightActive } from '@/shared/fights/meter-hud-status';
import { useTickedValue } from '../../../ui/hooks/use-ticked-value';
import { createMeterFrames } from './meter-frames';

type StatusBridge = Pick<VantorBridge, 'getAion2Meter' | 'onAion2Meter'>;

/** The bridge of either kind of window; only the main window tells whether it shows a meter. */
export type MeterBridge = StatusBridge &
  Pick<VantorBridge, 'startAion2Encounter' | 'stopAion2Encounter'> &
  Partial<Pick<VantorBridge, 'setAion2MeterPresent'>>;

export function followStatus(
  bridge: StatusBridge,
  onStatus: (status: MeterStatus) => void,
  onFailure?: () => void,
) {
  let pushed: MeterStatus | null = null;
  let stopped = false;
  const stop = bridge.onAion2Meter((status) => {
    pushed = status;
    onStatus(status);
  });
  bridge.getAion2Meter().then(
    (status) => {
      // Only the answer has a running fight's detail so far, and pushes soon overtake it.
      if (!stopped) onStatus(pushed ? withHeldDetail(status, pushed) : status);
    },
    () => {
      if (!stopped && !pushed) onFailure?.();
    },
  );
  return () => {
    stopped = true;
    stop();
  };
}

/** The statuses of a bridge for views that only read them; none without one. */
export function useMeterFrames(bridge: StatusBridge | null) {
  const [frames] = useState(() => createMeterFrames(EMPTY_METER_STATUS));
  const [failed, setFailed] = useState(false);
  useEffect(
    () => (bridge ? followStatus(bridge, frames.receive, () => setFailed(true)) : undefined),
    [bridge, frames],
  );
  return { frames, failed };
}

/** The live meter. A view that is not active knows whether there is a fight, but shows no figures. */
export function useAion2Meter(bridge: MeterBridge, active = true) {
  const [frames] = useState(() => createMeterFrames(EMPTY_METER_STATUS));
  const meter = useTickedValue(frames.subscribe, frames.current);
  const [inCombat, setInCombat] = useState(false);
  const [pending, setPending] = useState(false);
  const [error, setError] = useState(false);
  const fighting = useRef(false);
  const failed = useRef(false);
  const pushes = useRef(0);
  const mounted = useRef(false);

  /** Setting the same state again, ten times a second, could still draw the component. */
  const tellFailure = useCallback((now: boolean) => {
    if (!mounted.current || now === failed.current) return;
    failed.current = now;
    setError(now);
  }, []);

  useEffect(() => {
    const fail = () => tellFailure(true);

    function showNoFigures({ enabled, available }: MeterStatus) {
      const shown = frames.current();
      const bare = shown.totals === EMPTY_METER_STATUS.totals && !shown.encounter && !shown.party;
      if (bare && shown.enabled === enabled && shown.available === available) return;
      frames.update(() => ({ ...EMPTY_METER_STATUS, enabled, available }));
    }

    function handle(status: MeterStatus) {
      pushes.current += 1;
      tellFailure(false);
      const fight = fightActive(status);
      if (fight !== fighting.current) {
        fighting.current = fight;
        setInCombat(fight);
      }
      if (active) frames.receive(status);
      else showNoFigures(status);
    }

    mounted.current = true;
    if (!active) showNoFigures(frames.current());
    const unfollow = followStatus(bridge, handle, fail);
    if (active) bridge.setAion2MeterPresent?.(true).catch(fail);
    return () => {
      mounted.current = false;
      unfollow();
      if (active) bridge.setAion2MeterPresent?.(false).catch(() => {});
    };
  }, [bridge, active, frames, tellFailure]);

  async function start() {
    setPending(true);
    tellFailure(false);
    const before = pushes.current;
    try {
      const encounter = await bridge.startAion2Encounter();
      if (mounted.current && pushes.current === before) {
        frames.update((status) => ({ ...status, encounter }));
      }
    } catch {
      tellFailure(true);
    }
    if (mounted.current) setPending(false);
  }

  async function finish() {
    try {
      await bridge.stopAion2Encounter();
    } catch {
      tellFailure(true);
    }
  }

  return { meter, frames, inCombat, pending, error, start, finish };
}

const NOTHING = { enabled: false, available: false, inCombat: false };

/** For views that show no figures: they are drawn again only when one of these answers changes. */
export function useAion2MeterSummary(bridge: StatusBridge) {
  const [summary, setSummary] = useState(NOTHING);
  const known = useRef(NOTHING);
  useEffect(
    () =>
      followStatus(bridge, (status) => {
        const { enabled, available } = status;
        const inCombat = fightActive(status);
        const last = known.current;
        if (
          enabled === last.enabled &&
          available === last.available &&
          inCombat === last.inCombat
        ) {
          return;
        }
        known.current = { enabled, available, inCombat };
        setSummary(known.current);
      }),
    [bridge],
  );
  return summary;
}
