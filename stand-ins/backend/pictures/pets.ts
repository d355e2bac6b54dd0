/*
 * Draws a pet's portrait as layers of SVG on a lit background. The last word of the name looks up
 * the shapes of its kind, and a hash of the whole name gives one hue from which the colours of
 * coat, cheeks, brow and background are derived. Two pets of one kind therefore share a shape but
 * mostly not their colours.
 */
import { hashOf, lit } from './paint';

/** What tells a kind of pet from the others: it is drawn behind the head, or on its brow. */
const KINDS: Record<string, { behind?: string; brow?: string }> = {
  Puffling: { behind: 'M32 8c8-6 14 0 12 8 8-2 14 4 10 12H10C6 20 12 14 20 16c-2-8 4-14 12-8z' },
  Cinderpup: { behind: 'M14 22C4 22 2 38 8 46l10-8zM50 22c10 0 12 16 6 24l-10-8z' },
  Clockmouse: {
    behind: 'M14 8a11 11 0 1 1 0 22 11 11 0 0 1 0-22zM50 8a11 11 0 1 1 0 22 11 11 0 0 1 0-22z',
  },
  Dewfrog: { behind: 'M20 12a9 9 0 1 1 0 18 9 9 0 0 1 0-18zM44 12a9 9 0 1 1 0 18 9 9 0 0 1 0-18z' },
  Fluffhorn: {
    behind: 'M16 26C6 22 4 10 10 4c1 8 6 11 13 12zM48 26c10-4 12-16 6-22-1 8-6 11-13 12z',
  },
  Gearbeetle: { behind: 'M24 22 14 5l4-1 10 16zM40 22 50 5l-4-1-10 16zM6 34h52v6H6z' },
  Lampkin: { brow: 'M30 20c-2-8 2-12 8-12v4c-4 0-5 3-4 8zM42 4a6 6 0 1 1 0 12 6 6 0 0 1 0-12z' },
  Mothwing: {
    behind: 'M30 34C8 34 2 22 4 10c12 0 22 8 26 24zM34 34c22 0 28-12 26-24-12 0-22 8-26 24z',
  },
  Nightkit: { behind: 'M12 32 10 6l18 12zM52 32l2-26-18 12z' },
  Orbling: { behind: 'M2 40c4-10 56-10 60 0-4 10-56 10-60 0z' },
  Paperfox: { behind: 'M10 36 4 4l24 14zM54 36l6-32-24 14z' },
  Quillet: { behind: 'M10 34 4 20l10 2L14 8l10 8 8-12 8 12 10-8 0 14 10-2-6 14z' },
  Rootling: { brow: 'M31 20c-2-6-8-8-12-6 2 6 7 8 12 6zM33 20c0-8 6-14 14-14 0 8-6 14-14 14z' },
  Tinwhistle: {
    behind: 'M32 20c-6-4-6-12-2-16 2 4 6 4 8 2 0 6-2 10-6 14z',
    brow: 'M26 44h12l-6 9z',
  },
  Wisp: { behind: 'M32 2c2 10 16 12 18 28H14C14 18 28 16 32 2z' },
};

/** A pet's portrait: its kind gives the shape, its whole name the colours. */
export function petPicture(name: string): string {
  const hash = hashOf(name);
  // The other hues are steps from this one and may pass 360, which CSS wraps around. For 200 the
  // brow gets 245, the cheeks 530, which is 170, and the background 370, which is 10.
  const hue = hash % 360;
  // The kind has to match in spelling and case. Any other last word gives neither shape, and the
  // pet is a plain head with a face.
  const { behind, brow } = KINDS[name.split(' ').at(-1)!] ?? {};
  const coat = (lightness: number) => `hsl(${hue} 58% ${lightness}%)`;
  const eye = (x: number) =>
    `<ellipse cx="${x}" cy="38" rx="3.6" ry="4.6" fill="#14121c"/><circle cx="${x + 1.3}" cy="36.2" r="1.4" fill="#fff"/>`;
  // The order is the order of painting: the head covers the inner ends of ears and wings, the face
  // lies on the head, and what grows on the brow comes on top.
  const parts = [
    behind && `<path d="${behind}" fill="${coat(48)}" stroke="${coat(20)}" stroke-width="2"/>`,
    `<path d="M32 18c14 0 21 9 21 20 0 12-9 18-21 18s-21-6-21-18c0-11 7-20 21-20z" fill="${coat(66)}" stroke="${coat(20)}" stroke-width="2"/>`,
    `<path d="M32 42c8 0 12 4 12 8 0 3-5 5-12 5s-12-2-12-5c0-4 4-8 12-8z" fill="${coat(88)}"/>`,
    `${eye(23)}${eye(41)}<path d="M29 45q3 3 6 0" fill="none" stroke="#14121c" stroke-width="1.8" stroke-linecap="round"/>`,
    `<g fill="hsl(${hue + 330} 90% 70%)" opacity=".55"><circle cx="16.5" cy="44" r="2.8"/><circle cx="47.5" cy="44" r="2.8"/></g>`,
    brow &&
      `<path d="${brow}" fill="hsl(${hue + 45} 90% 68%)" stroke="${coat(20)}" stroke-width="1.6"/>`,
  ];
  const portrait = parts.filter(Boolean).join('');
  // At .9 the portrait is 57.6 wide, so a shift of 3 roughly centres it.
  return lit(
    hue + 170,
    hash % 45,
    `<g stroke-linejoin="round" transform="translate(3 3) scale(.9)">${portrait}</g>`,
  );
}
