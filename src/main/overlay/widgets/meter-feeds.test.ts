import { sampleFight } from 'stand-ins/collector/sample-fight';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFacts, type FactStore } from '@/main/overlay/facts';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import type { OverlayWindow } from '@/shared/channels/channel';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterReceiver, type SentMeterStatus } from '@/shared/fights/meter-details';
import { DEFAULT_OVERLAY_SETTINGS } from '@/shared/overlay/overlay';
import { createMeterFeeds } from './meter-feeds';

const fight = sampleFight({ durationMs: 12_000 });

const status = (change: Partial<MeterStatus> = {}): MeterStatus => ({
  ...EMPTY_METER_STATUS,
  enabled: true,
  available: true,
  ...change,
});

function fakeWidget(id: OverlayWindow) {
  return {
    id,
    live: true,
    shown: false,
    got: [] as [string, unknown][],
    senderId() {
      return this.live ? 1 : null;
    },
    visible() {
      return this.shown;
    },
    send(channel: string, payload: unknown) {
      this.got.push([channel, payload]);
    },
  };
}

let facts: FactStore;
let feeds: ReturnType<typeof createMeterFeeds>;
let widgets: Record<
  'meter' | 'toolbar' | 'fights' | 'buffs' | 'stage',
  ReturnType<typeof fakeWidget>
>;

beforeEach(() => {
  facts = createFacts(DEFAULT_OVERLAY_SETTINGS);
  feeds = createMeterFeeds(facts, {
    get: (name) => (widgets as Partial<Record<OverlayWindow, unknown>>)[name] ?? null,
  } as OverlayWindows);
  widgets = {
    meter: fakeWidget('meter'),
    toolbar: fakeWidget('toolbar'),
    fights: fakeWidget('fights'),
    buffs: fakeWidget('buffs'),
    stage: fakeWidget('stage'),
  };
});

const damages = ({ got }: ReturnType<typeof fakeWidget>) =>
  got.map(([, sent]) => (sent as SentMeterStatus).encounter?.damage ?? null);

test('a hidden widget hears when a fight begins and ends, and the rest when it shows', () => {
  const { meter } = widgets;
  const readings = [2000, 4000, 6000].map((atMs) => fight.own(atMs));
  for (const encounter of readings) feeds.publishMeter(status({ encounter }));
  expect(damages(meter)).toEqual([readings[0]!.damage]);
  feeds.catchUp();
  expect(meter.got).toHaveLength(1);

  meter.shown = true;
  feeds.catchUp();
  feeds.catchUp();
  expect(damages(meter)).toEqual([readings[0]!.damage, readings[2]!.damage]);

  meter.shown = false;
  feeds.publishMeter(status({ encounter: readings[1] }));
  feeds.publishMeter(status({ encounter: fight.own() }));
  feeds.publishMeter(status({ encounter: readings[1] }), true);
  expect(meter.got).toHaveLength(4);
});

test('the stage hears that a fight has begun, though it never draws the figures', () => {
  const { stage } = widgets;
  stage.shown = true;
  const readings = [2000, 4000, 6000].map((atMs) => fight.own(atMs));
  for (const encounter of [null, ...readings]) feeds.publishMeter(status({ encounter }));
  feeds.catchUp();
  expect(damages(stage)).toEqual([null, readings[0]!.damage]);
});

test('a widget whose page is gone is skipped and forgotten', () => {
  const { meter } = widgets;
  feeds.publishMeter(status());
  feeds.publishMeter(status());
  meter.live = false;
  meter.shown = true;
  feeds.catchUp();
  feeds.publishMeter(status());
  meter.live = true;
  feeds.catchUp();
  expect(meter.got).toHaveLength(1);
});

test('the toolbar draws the meter only while it holds it', () => {
  const { toolbar } = widgets;
  toolbar.shown = true;
  for (let times = 0; times < 3; times += 1) feeds.publishMeter(status());
  expect(toolbar.got).toHaveLength(1);
  facts.change({ meterDocked: true });
  feeds.publishMeter(status());
  expect(toolbar.got).toHaveLength(2);
});

test('the open dialog alone gets the details of a fight, each once', async () => {
  const { meter, fights } = widgets;
  const finished = status({ encounter: fight.own(), party: fight.party() });
  facts.change({ dialogOpen: true });
  fights.shown = true;
  meter.shown = true;
  const pings = [1, 2, 3].map((pingMs) => ({
    ...finished,
    ping: { pingMs, measuredAt: 1, source: 'game' as const },
  }));
  feeds.publishMeter(pings[0]!);
  await vi.waitFor(() => expect(fights.got).toHaveLength(2));
  for (const next of pings.slice(1)) feeds.publishMeter(next);
  const sent = fights.got.map(([, message]) => message as SentMeterStatus);
  expect(sent.map(({ party }) => typeof party?.detail)).toEqual([
    'undefined',
    'object',
    'string',
    'string',
  ]);
  const unpack = meterReceiver();
  expect(sent.map(unpack).slice(1)).toEqual(pings);
  expect(meter.got.every(([, message]) => !(message as MeterStatus).party?.detail)).toBe(true);

  // Its page may have loaded anew.
  feeds.restore('fights');
  await vi.waitFor(() => expect(fights.got).toHaveLength(6));
  expect(meterReceiver()(fights.got.at(-1)![1] as SentMeterStatus)).toEqual(pings[2]);
});

test('a stack of timers hears of the next one although the last has taken it off the screen', () => {
  const { buffs, fights } = widgets;
  const aion2 = { id: 'aion2', label: 'Aion 2', pids: [1], source: 'known' } as const;
  facts.change({
    user: 'u1',
    presentGame: { ...aion2, pids: [1] },
    meterEnabled: true,
    timerWindows: ['buffs'],
  });
  const readings = [1, 2, 3].map((updatedAt) => ({
    classId: null,
    effects: [],
    cooldowns: [],
    updatedAt,
  }));
  for (const timers of readings) feeds.publishOwnTimers(timers);
  expect(buffs.got.map(([, timers]) => timers)).toEqual(readings);
  expect(fights.got).toHaveLength(1);

  facts.change({ meterEnabled: false });
  for (const timers of [null, ...readings]) feeds.publishOwnTimers(timers);
  expect(buffs.got).toHaveLength(3);
  facts.change({ meterEnabled: true });
  feeds.catchUp();
  expect(buffs.got.at(-1)).toEqual(['aion2:own-timers', readings[2]]);
  expect(buffs.got).toHaveLength(4);
});

test('another account finds blank figures, even where nothing shows', () => {
  feeds.publishMeter(status({ encounter: fight.own() }));
  feeds.clear();
  for (const { got } of [widgets.meter, widgets.toolbar, widgets.fights]) {
    const latest = new Map(got);
    expect(latest.get('aion2:meter')).toMatchObject({ enabled: false, encounter: null });
    expect(latest.get('aion2:pvp')).toEqual({
      combat: null,
      context: null,
      current: null,
      history: [],
    });
  }
});
