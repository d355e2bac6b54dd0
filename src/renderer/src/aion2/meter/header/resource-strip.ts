import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { OwnResources } from '@/shared/fights/aion2-meter-status';

interface KeysPart {
  count: string;
  bonus: string;
  title: string;
}

interface EnergyPart {
  base: string;
  charged: string;
  title: string;
}

/** The texts of what the character can still spend. */
export interface ResourceStrip {
  keys: KeysPart | null;
  energy: EnergyPart | null;
}

/** Which parts of the strip there is room for: all of them, the energy, its base alone, or none. */
type ResourcesFit = 'full' | 'energy' | 'base' | 'none';

export const WAITING_KEYS: KeysPart = {
  count: '—',
  bonus: '',
  title:
    'Shugo Festival keys: waiting for the game. It sends them when they change or when you change zones.',
};

export const WAITING_ENERGY: EnergyPart = {
  base: '—',
  charged: '',
  title:
    'Odyle energy: waiting for the game. It sends it when it changes or when you change zones.',
};

/** Whether the game is about to tell what the character has. */
export function resourcesAwaited(encounter: Pick<EncounterSnapshot, 'ownName' | 'state'> | null) {
  return !!encounter?.ownName && ['waiting', 'active', 'finalized'].includes(encounter.state);
}

function keysPart({ count, bonus }: NonNullable<OwnResources['shugoKeys']>, readTime: string) {
  const more = bonus > 0 ? `, plus ${bonus} bonus` : '';
  return {
    count: `${count}`,
    bonus: bonus > 0 ? `(+${bonus})` : '',
    title: `Shugo Festival keys: ${count}${more}. Read at ${readTime}.`,
  };
}

function energyPart({ base, charged }: NonNullable<OwnResources['odyle']>, readTime: string) {
  return {
    base: `${base}`,
    charged: `(+${charged})`,
    title: `Odyle energy: ${base} base, ${charged} charged. Base regenerates over time; charged comes from recharge items. Pilot reading. Read at ${readTime}.`,
  };
}

export function resourceStrip(
  resources: OwnResources | null,
  readTime: string,
  awaited = false,
): ResourceStrip | null {
  const { odyle = null, shugoKeys = null } = resources ?? {};
  if (!awaited && !odyle && !shugoKeys) return null;
  return {
    keys: shugoKeys ? keysPart(shugoKeys, readTime) : awaited ? WAITING_KEYS : null,
    energy: odyle ? energyPart(odyle, readTime) : awaited ? WAITING_ENERGY : null,
  };
}

export function resourcesFit(
  room: number,
  { keys, base, charged }: Record<'keys' | 'base' | 'charged', number>,
): ResourcesFit {
  const whole = keys + base + charged;
  if (!(room >= 0) || !(whole > 0)) return 'none';
  if (room >= whole) return 'full';
  if (base <= 0) return 'none';
  if (keys > 0 && room >= base + charged) return 'energy';
  return room >= base ? 'base' : 'none';
}

/** Lets the strip show what it has room for, by the sizes of an invisible copy. */
export function followResourcesRoom(slot: HTMLElement | null): (() => void) | undefined {
  const copy = slot?.querySelector('[data-measured]');
  if (!slot || !copy) return undefined;

  const width = (element: Element | null) => element?.getBoundingClientRect().width ?? 0;
  // Parts come and go with what the game tells.
  const part = (name: string) => width(copy.querySelector(`[data-part="${name}"]`));
  const update = () => {
    const parts = { keys: part('keys'), base: part('base'), charged: part('charged') };
    slot.dataset.fit = resourcesFit(width(slot), parts);
  };
  const sizes = new ResizeObserver(update);
  for (const element of [slot, copy]) sizes.observe(element, { box: 'border-box' });
  update();
  return () => sizes.disconnect();
}
