/** Sample pictures for what the game limits: a plain shape for each kind, a colour for each name. */
const SHAPES: [name: RegExp, shape: string][] = [
  [
    /AbyssTic/i,
    '<path d="M14 54V30a18 18 0 0 1 36 0v24h-9V31a9 9 0 0 0-18 0v23z"/><circle cx="32" cy="40" r="4"/>',
  ],
  [
    /Ticket/,
    '<path fill-rule="evenodd" d="M9 20h46v8a4.5 4.5 0 0 0 0 9v8H9v-8a4.5 4.5 0 0 0 0-9zm28 5v4h3v-4zm0 8v4h3v-4zm0 7v3h3v-3z" transform="rotate(-18 32 32)"/>',
  ],
  [
    /Key/,
    '<path fill-rule="evenodd" d="M22 12a12 12 0 0 1 9.5 19.3L52 47v7h-8v-5h-6v-6h-5l-7-8.5A12 12 0 1 1 22 12zm0 7a5 5 0 1 0 0 10 5 5 0 0 0 0-10z"/>',
  ],
  [/energy/i, '<path d="M32 7l14 20-14 30-14-30zM12 33l6 13-6 10-5-11zM52 33l5 12-5 11-6-10z"/>'],
  [
    /Coin/,
    '<path fill-rule="evenodd" d="M32 10a22 22 0 1 1 0 44 22 22 0 0 1 0-44zm0 6a16 16 0 1 0 0 32 16 16 0 0 0 0-32zm0 6l8 10-8 10-8-10z"/>',
  ],
  [
    /Quest/,
    '<path fill-rule="evenodd" d="M16 10h32a6 6 0 0 1 0 12v26a6 6 0 0 1-6 6H14a6 6 0 0 1 0-12h4V22h-2a6 6 0 0 1 0-12zm9 16v4h16v-4zm0 9v4h12v-4z"/>',
  ],
  [/abysspoint/, '<path d="M32 56L20 40l-14 2 8-9L6 16l20 10 6-16 6 16 20-10-8 17 8 9-14-2z"/>'],
];

const BADGE = '<path d="M32 8l20 7v17c0 12-8 20-20 25-12-5-20-13-20-25V15z"/>';

export function allowanceIcon(name: string): string {
  const shape = SHAPES.find(([pattern]) => pattern.test(name))?.[1] ?? BADGE;
  let hue = 0;
  for (const letter of name) hue = (hue * 31 + letter.charCodeAt(0)) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><defs><radialGradient id="glow" cx=".5" cy=".3" r=".85"><stop stop-color="hsl(${hue} 55% 40%)"/><stop offset="1" stop-color="hsl(${(hue + 30) % 360} 50% 13%)"/></radialGradient></defs><rect width="64" height="64" fill="url(#glow)"/><g fill="hsl(${hue} 75% 88%)">${shape}</g></svg>`;
}
