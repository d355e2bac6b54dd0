/** A number that follows from a name alone, so that a picture is the same every time. */
export function hashOf(name: string) {
  let hash = 7;
  for (const letter of name) hash = (Math.imul(hash, 31) + letter.codePointAt(0)!) >>> 0;
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d);
  hash = Math.imul(hash ^ (hash >>> 12), 0x297a2d39);
  return (hash ^ (hash >>> 15)) >>> 0;
}

const spoke = (turn: number) => `<path d="M32 32 28-16h8z" transform="rotate(${turn} 32 32)"/>`;

/**
 * A lit field of 64 by 64, darker towards its edges, with whatever is painted on it. Its paint "m"
 * shines in `sheen`.
 */
export function lit(hue: number, turn: number, painted: string, sheen = hue) {
  const light = (lightness: number, shift = 0) => `hsl(${hue + shift} 62% ${lightness}%)`;
  const rays = [0, 47, 95, 138, 190, 231, 280, 322].map((angle) => spoke(angle + turn)).join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><defs><radialGradient id="b" cy=".42" r=".72"><stop stop-color="${light(42)}"/><stop offset=".5" stop-color="${light(24, 8)}"/><stop offset="1" stop-color="${light(8, 20)}"/></radialGradient><linearGradient id="m" x2=".3" y2="1"><stop stop-color="hsl(${sheen} 100% 95%)"/><stop offset="1" stop-color="hsl(${sheen} 88% 66%)"/></linearGradient></defs><rect width="64" height="64" fill="url(#b)"/><g fill="#fff" opacity=".06">${rays}</g>${painted}</svg>`;
}
