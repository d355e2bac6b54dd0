/*
 * Turns the name of a skill, an effect or a talent into an SVG picture. The words in the name
 * choose a motif from an ordered table, and a hash of the whole name varies its hue and the turn
 * of the rays behind it, so the same name gives the same picture. In the table the first match
 * wins and the patterns match parts of words: "Arcane" also contains "arc", but gets the motif of
 * `arcane` because that row stands earlier. The patterns have no `g` flag, which would make `test`
 * remember its place between names.
 */
import { hashOf, lit } from './paint';

/** What skills and talents are painted with, by the words in their names. */
const MOTIFS: [words: RegExp, hue: number, path: string][] = [
  [
    /arrow|shot|marksman/i,
    95,
    'M5 53 37 21l-7-7 28-8-8 28-7-7-32 32zM5 53l-1-9 5-5 1 9zM14 62l9 1 5-5-9-1z',
  ],
  [
    /ember|sear|burning|fire|fury|destruct/i,
    18,
    'M33 4c3 11 18 17 18 34a19 19 0 0 1-38 0c0-9 5-13 7-20 3 5 4 8 7 9 1-9 1-15 6-23zM32 36c-5 6-8 8-8 13a8 8 0 0 0 16 0c0-5-4-7-8-13z',
  ],
  [/thunder|storm|tempest|element/i, 222, 'M37 3 13 36h14l-7 25 31-37H35l11-21z'],
  [
    /shield|bastion|protect|resolve|stand|discipline/i,
    208,
    'M32 5l23 7v18c0 15-9 24-23 30C18 54 9 45 9 30V12zM32 12v40c9-5 16-11 16-22V17z',
  ],
  [
    /mending|life|holy|restor|touch|reserve|merci/i,
    140,
    'M32 58C8 41 6 28 11 19c5-9 17-8 21 2 4-10 16-11 21-2 5 9 3 22-21 39zM28 25v7h-7v8h7v7h8v-7h7v-8h-7v-7z',
  ],
  [/reed|instinct|surviv|beast|feral/i, 110, 'M9 57C3 27 23 6 57 6c3 32-15 49-40 44l23-25L13 57z'],
  [
    /focus|vigil|horizon|judgement|subtle|sight/i,
    190,
    'M3 32c14-25 44-25 58 0-14 25-44 25-58 0zM32 19a13 13 0 1 0 0 26 13 13 0 0 0 0-26zM32 26a6 6 0 1 1 0 12 6 6 0 0 1 0-12z',
  ],
  [/shadow|night|quiet|afflict|balance|whisper/i, 268, 'M42 5a28 28 0 1 0 17 40A25 25 0 0 1 42 5z'],
  [
    /tide|current|frost|frozen/i,
    200,
    'M3 42C9 16 31 9 44 21c5 5 5 12-2 15-4-10-15-7-15 3 0 11 16 15 34 8-8 15-54 21-58-5z',
  ],
  [
    /fist|palms|knee|blow|brawl/i,
    28,
    'M12 27h9v-9h9v6h2V14h9v10h2v-5h9v24c0 10-7 17-17 17h-8c-10 0-15-8-15-17z',
  ],
  [/mountain|stone|ground|iron|rebuke/i, 36, 'M1 57 21 22l9 12L43 8l20 49zM43 8l-8 17 8 6 7-6z'],
  [
    /clock|cadence|relay|momentum|rhythm/i,
    48,
    'M13 5h38v6c0 11-10 15-14 21 4 6 14 10 14 21v6H13v-6c0-11 10-15 14-21-4-6-14-10-14-21zM21 51h22c-2-6-7-8-11-12-4 4-9 6-11 12z',
  ],
  [/hymn|verse|chorus|canon/i, 300, 'M23 12 53 5v36a9 8 0 1 1-6-7V20l-18 4v26a9 8 0 1 1-6-7z'],
  [
    /verdict|oath|retribut|sworn|vigour/i,
    45,
    'M6 20l13 10L32 7l13 23 13-10-6 28H12zM13 52h38v7H13z',
  ],
  [
    /lantern|light|dawn/i,
    50,
    'M25 3h14v7h-4l12 11v25l-6 13H23l-6-13V21l12-11h-4zM32 25c-7 9-7 13 0 21 7-8 7-12 0-21z',
  ],
  [
    /orbit|arcane|threshold|bargain|echo/i,
    285,
    'M32 21a11 11 0 1 1 0 22 11 11 0 0 1 0-22zM6 46C-4 30 41 2 57 13c11 13-33 47-51 33zM13 43c13 6 45-17 39-24-11-6-48 16-39 24z',
  ],
  [
    /root|spirit|demon/i,
    125,
    'M32 3c15 0 24 10 21 21 5 11-6 17-17 15v10l13 11H15l13-11V39c-11 2-22-4-17-15C8 13 17 3 32 3z',
  ],
  [
    /gale|breath|swift|haste/i,
    170,
    'M5 23h33a8 8 0 1 0-8-8h-7a15 15 0 1 1 15 15H5zM5 36h41a11 11 0 1 1-11 11h7a4 4 0 1 0 4-4H5z',
  ],
  [/star|comet|spellbound/i, 240, 'M32 2l7 22 23 8-23 8-7 22-7-22-23-8 23-8z'],
  [
    /fang|vein|assassin/i,
    350,
    'M13 6c13 5 16 22 9 52C8 43 4 24 13 6zM39 6c13 5 16 22 9 52-14-15-18-34-9-52z',
  ],
  [
    /anchor/i,
    215,
    'M32 3a8 8 0 0 1 4 15v6h9v6h-9v21c9-2 14-7 16-15l-6 2 10-15 6 16-5-2c-4 13-12 21-25 24C19 58 11 50 7 37l-5 2 6-16 10 15-6-2c2 8 7 13 16 15V30h-9v-6h9v-6a8 8 0 0 1 4-15z',
  ],
  [
    /arc|cut|sunder|harvest|tempest/i,
    5,
    'M7 47C17 17 39 5 59 8 43 16 28 30 22 58 20 52 13 49 7 47z',
  ],
];
/** A sword, for all that says nothing else. */
const SWORD: (typeof MOTIFS)[number] = [
  /./,
  0,
  'M50 6l8 0 0 8-29 30-9-9zM17 36l11 11-4 4-4-4-8 10-5-5 10-8-4-4z',
];

/** The picture of a skill, an effect or a talent. */
export function abilityPicture(name: string): string {
  // The table is searched twice, first with the last word and then with the whole name. "Burning
  // Blow" gets the fist through "Blow", although the row for "burning" stands earlier. "Holy Nova"
  // finds nothing for "Nova" and gets the heart through "Holy". An empty name matches no row and
  // ends with the sword, whose own pattern isn't tested.
  const hash = hashOf(name);
  // The last word says most: an echoing blow is a blow.
  const [, base, path] =
    MOTIFS.find(([words]) => words.test(name.split(' ').at(-1)!)) ??
    MOTIFS.find(([words]) => words.test(name)) ??
    SWORD;
  // Shifts the motif's hue by -15 to 15, so that skills with one motif still differ. Adding 360
  // before the remainder keeps the result from going negative: base 5 with a shift of -15 gives
  // 350, and base 350 with a shift of 15 gives 5.
  const hue = (base + (hash % 31) - 15 + 360) % 360;
  // The wide, faint stroke comes first and glows around the shape painted over it. The even-odd
  // rule turns inner outlines into holes, and the fill `m` is the gradient that `lit` defines, so
  // this markup needs to go through `lit`.
  const painted = `<g fill-rule="evenodd" stroke-linejoin="round"><path d="${path}" fill="none" stroke="hsl(${hue} 100% 72%)" stroke-width="9" opacity=".22"/><path d="${path}" fill="url(#m)" stroke="hsl(${hue} 60% 10%)" stroke-width="2"/></g>`;
  // Scaled to .76, the 64 units take up 48.64; a shift of 7.7 on both sides centres them.
  const framed = `<g transform="translate(7.7 7.7) scale(.76)">${painted}</g>`;
  return lit(hue, hash % 45, framed);
}
