import { maybe, only, type Read, record } from '@/shared/readers';
import { question } from '../door';

const known = only((value): value is number => Number.isFinite(value) && Number(value) >= 1);
const score = (value: unknown) => Math.round(known(value));

const reading = record({ combatPower: maybe(score), itemLevel: maybe(score) });
export type ArmoryReading = Read<typeof reading>;

export const armory = {
  /** What the game's public Armory says of a character; null for one that it doesn't have. */
  profile: question<{ region: string; server: string; name: string }>(
    'aionArmory/profile:profileByAddress',
  ).answers((value) => maybe(record({ profile: maybe(reading) }))(value)?.profile ?? null),
};
