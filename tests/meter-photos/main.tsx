import { createRoot } from 'react-dom/client';
import './style.css';
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { unavailableEncounter } from '@/shared/aion2-encounter';
import type { MeterStatus } from '@/shared/aion2-meter-status';
import { OVERLAY_THEME_CSS } from '@/shared/overlay-theme';
import { recordStatuses } from '../support/live-meter';
import { OverlayAround, playOverlayBridge } from '../support/overlay-meter';

const query = new URLSearchParams(location.search);
const scene = query.get('scene') ?? 'party';
const store = new Map<string, string>();
Object.defineProperty(window, 'localStorage', {
  value: {
    getItem: (k: string) => store.get(k) ?? null,
    setItem: (k: string, v: string) => void store.set(k, v),
    removeItem: (k: string) => void store.delete(k),
  },
});
const prefs = JSON.parse(query.get('prefs') ?? '{}');
const look = JSON.parse(query.get('look') ?? '{}');
store.set('bv-overlay:damage-meter-preferences', JSON.stringify(prefs));
store.set('bv-overlay:damage-meter-appearance', JSON.stringify(look));
store.set('bv-overlay:healing-window-appearance', JSON.stringify(look));
store.set('bv-overlay:damage-meter-position', JSON.stringify({ x: 100, y: 100 }));
if (query.get('total')) store.set('bv-overlay:damage-meter-scope', 'total');
if (query.get('measure')) store.set('bv-overlay:damage-meter-measure', query.get('measure')!);
const size = Number(query.get('size') ?? 100);
store.set(
  'bv-overlay:accessibility',
  JSON.stringify({ sizes: { meter: size, toolbar: size, alerts: size, windows: size } }),
);

const NAMES = [
  'Bartholomäus von Ehrenfels-Wolkenstein',
  '검은달빛의수호자들',
  'Повелительница Бурь',
  '黎明破曉的追風者',
  'رامي السهام',
  null,
  'Iv',
  'Wwwwwwwwwwwwwwww',
];
const now = Date.now();
const resources = {
  odyle: { base: 840, charged: 120 },
  shugoKeys: { count: 12, bonus: 3 },
  readAt: now,
};
const ping = { pingMs: 42, measuredAt: now, source: 'game' as const };
function at(fight: any, ms: number): MeterStatus {
  return { ...recordStatuses({ fight, from: ms, until: ms + 1 })[0]!, resources, ping };
}
function scenes(): Record<string, () => MeterStatus> {
  return {
    party: () => at('boss', 90_000),
    names: () => {
      const s = at('boss', 90_000);
      const p = s.party!;
      return {
        ...s,
        party: {
          ...p,
          quality: 'incomplete',
          members: p.members.map((m, i) => ({
            ...m,
            name: NAMES[i]!,
            classId: i === 5 ? null : m.classId,
            damage: i === 7 ? null : m.damage,
          })),
        },
      };
    },
    lobby: () => {
      const s = at('boss', -1000);
      const p = s.party!;
      return {
        ...s,
        party: {
          ...p,
          members: p.members.map((m, i) => ({
            ...m,
            combatPower: 400000 - i * 3000,
            itemLevel: 3100 - i * 12,
            level: 48,
            leader: i === 0,
            ready: i % 2 === 0,
          })),
        },
      };
    },
    solo: () => ({ ...at('dummy', 30_000), party: null }),
    soloboss: () => ({ ...at('field-boss', 40_000), party: null }),
    field: () => at('field-boss', 40_000),
    ended: () => at('boss', 149_999),
    waiting: () => ({ ...at('boss', -1000), party: null }),
    none: () => ({
      ...at('boss', -1000),
      party: null,
      encounter: null,
      resources: null,
      ping: null,
    }),
    npcap: () => ({
      ...at('boss', -1000),
      party: null,
      encounter: unavailableEncounter('npcap-not-running'),
      resources: null,
    }),
    identity: () => ({
      ...at('boss', -1000),
      party: null,
      encounter: unavailableEncounter('identity-unavailable'),
      resources: null,
    }),
  };
}
const pvp = scene.startsWith('pvp');
const status = pvp ? at('pvp', 30_000) : scenes()[scene]!();
const participants = NAMES.map((name, i) => ({
  key: `p${i}`,
  name,
  classId: ['cleric', 'gladiator', 'ranger', null][i % 4]!,
  relation: i === 0 ? 'own' : i < 4 ? 'party' : 'other',
  sent: 900_000 / (i + 1),
  incoming: 1000,
  restoration: 20000 * i,
  incomingToYou: i * 900,
  deaths: i % 3,
  health: i > 3 ? { remaining: 12000, observedAt: now - i * 2500 } : null,
}));
const session = {
  id: 's',
  character: { name: 'Miravel', serverId: 1301 },
  mapId: 20,
  startedAt: now - 754_000,
  endedAt: null,
  lastObservedAt: now,
  partial: false,
  endReason: null,
  sent: 1,
  incoming: 1,
  healing: 1,
  deaths: 0,
};
const bridge = playOverlayBridge(status, {
  getAion2CombatCatalog: async () => ({ catalog: sampleCatalog('') }) as never,
  getAion2Pvp: async () =>
    ({
      combat: pvp ? { startedAt: now - 60_000, participants, truncated: false } : null,
      context: pvp
        ? {
            mapId: 20,
            mapReadAt: now,
            artifacts: [],
            occupations: [],
            artifactsReadAt: null,
            readAt: now,
          }
        : null,
      current: scene === 'pvpidle' ? null : pvp ? session : null,
      history: [],
    }) as never,
});
void bridge;
const theme = document.createElement('style');
theme.textContent = OVERLAY_THEME_CSS;
document.head.append(theme);
const { MeterWidget } = await import('@/renderer/src/overlay/meter/meter-widget');
const { HealingWindow } = await import('@/renderer/src/overlay/meter/healing-window');
const { FollowOverlayStatus } = await import('@/renderer/src/overlay/window-listeners');
const { followOverlayAppearance } = await import('@/renderer/src/hooks/use-overlay-appearance');
followOverlayAppearance();
createRoot(document.getElementById('root')!).render(
  <OverlayAround>
    <FollowOverlayStatus />
    {query.get('hps') ? <HealingWindow /> : <MeterWidget meterDock="floating" />}
  </OverlayAround>,
);
