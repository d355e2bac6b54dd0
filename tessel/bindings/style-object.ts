import type { CSSProperties } from 'react';

const CACHED = 500;

const parsed = new Map<string, CSSProperties>();

function parse(text: string) {
  const style: Record<string, string> = {};
  for (const declaration of text.split(';')) {
    const colon = declaration.indexOf(':');
    if (colon < 0) continue;
    const name = declaration.slice(0, colon).trim();
    const property = name.startsWith('--')
      ? name
      : name.replace(/-(\w)/g, (_dash, letter: string) => letter.toUpperCase());
    style[property] = declaration.slice(colon + 1).trim();
  }
  return style as CSSProperties;
}

/** A style record from CSS declarations; the same record for the same text. */
export function styleObject(text: string): CSSProperties {
  let style = parsed.get(text);
  if (!style) {
    style = parse(text);
    if (parsed.size >= CACHED) parsed.clear();
    parsed.set(text, style);
  }
  return style;
}
