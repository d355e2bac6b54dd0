import {
  wowcharactersheet_slotammo4,
  wowcharactersheet_slotback4,
  wowcharactersheet_slotchest4,
  wowcharactersheet_slotfeet4,
  wowcharactersheet_slotfinger4,
  wowcharactersheet_slothands4,
  wowcharactersheet_slothead4,
  wowcharactersheet_slotlegs4,
  wowcharactersheet_slotmainhand5,
  wowcharactersheet_slotneck4,
  wowcharactersheet_slotoffhand5,
  wowcharactersheet_slotranged4,
  wowcharactersheet_slotshirt4,
  wowcharactersheet_slotshoulder4,
  wowcharactersheet_slottabard4,
  wowcharactersheet_slottrinket4,
  wowcharactersheet_slotwaist4,
  wowcharactersheet_slotwrist4,
} from 'generated/messages';
import { createContext } from 'react';

export interface PaperDollSlot {
  slot: string;
  /** The path of what an empty slot shows. */
  placeholder: string;
}

/** Gives the address of a placeholder, which depends on where the page was loaded from. */
export const WowPaperDollArt = createContext((path: string) => path);

const slot = (code: string, art: string): PaperDollSlot => ({
  slot: code,
  placeholder: `/wow-forever/paperdoll/${art}.jpg`,
});

export const wowPaperDoll = {
  left: [
    slot('HEAD', 'head'),
    slot('NECK', 'neck'),
    slot('SHOULDER', 'shoulder'),
    slot('BACK', 'chest'),
    slot('CHEST', 'chest'),
    slot('SHIRT', 'shirt'),
    slot('TABARD', 'tabard'),
    slot('WRIST', 'wrists'),
  ],
  right: [
    slot('HANDS', 'hands'),
    slot('WAIST', 'waist'),
    slot('LEGS', 'legs'),
    slot('FEET', 'feet'),
    slot('FINGER_1', 'finger'),
    slot('FINGER_2', 'finger'),
    slot('TRINKET_1', 'trinket'),
    slot('TRINKET_2', 'trinket'),
  ],
  weapons: [slot('MAIN_HAND', 'mainhand'), slot('OFF_HAND', 'offhand'), slot('RANGED', 'ranged')],
} as const;

/** Only for those who carry ammunition. */
export const AMMO_SLOT = slot('AMMO', 'ranged');

const LABELS: Partial<Record<string, () => string>> = {
  HEAD: wowcharactersheet_slothead4,
  NECK: wowcharactersheet_slotneck4,
  SHOULDER: wowcharactersheet_slotshoulder4,
  BACK: wowcharactersheet_slotback4,
  CHEST: wowcharactersheet_slotchest4,
  SHIRT: wowcharactersheet_slotshirt4,
  TABARD: wowcharactersheet_slottabard4,
  WRIST: wowcharactersheet_slotwrist4,
  HANDS: wowcharactersheet_slothands4,
  WAIST: wowcharactersheet_slotwaist4,
  LEGS: wowcharactersheet_slotlegs4,
  FEET: wowcharactersheet_slotfeet4,
  FINGER_1: wowcharactersheet_slotfinger4,
  FINGER_2: wowcharactersheet_slotfinger4,
  TRINKET_1: wowcharactersheet_slottrinket4,
  TRINKET_2: wowcharactersheet_slottrinket4,
  MAIN_HAND: wowcharactersheet_slotmainhand5,
  OFF_HAND: wowcharactersheet_slotoffhand5,
  RANGED: wowcharactersheet_slotranged4,
};

export function wowSlotLabel(code: string): string {
  return (LABELS[code] ?? wowcharactersheet_slotammo4)();
}
