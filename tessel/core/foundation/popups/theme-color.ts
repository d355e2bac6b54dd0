type Channels = readonly [red: number, green: number, blue: number];

function readColor(probe: HTMLElement, text: string): Channels | undefined {
  probe.style.color = '';
  probe.style.color = text;
  if (!probe.style.color) return undefined;
  const computed = getComputedStyle(probe).color;
  const [, red, green, blue] = /^rgba?\(([\d.]+),\s*([\d.]+),\s*([\d.]+)/.exec(computed) ?? [];
  return red === undefined ? undefined : [Number(red), Number(green), Number(blue)];
}

function readColors(doc: Document, metas: readonly HTMLMetaElement[]) {
  if (!metas.length) return [];
  const probe = doc.createElement('span');
  probe.hidden = true;
  doc.body.append(probe);
  const colors = metas.map((meta) => ({
    meta,
    content: meta.content,
    base: readColor(probe, meta.content),
  }));
  probe.remove();
  return colors;
}

/** Darkens the colour that the browser gives its own frame; by `alpha` at full dim. */
export function dimThemeColor(doc: Document, alpha: number) {
  const metas = doc.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]');
  const colors = readColors(doc, [...metas]);
  let written: number | undefined;

  return {
    write(dim: number) {
      const shade = Math.round(dim * alpha * 100) / 100;
      if (shade === written) return;
      written = shade;
      for (const { meta, content, base } of colors) {
        if (!base) continue;
        const shaded = base.map((channel) => Math.round(channel * (1 - shade)));
        meta.content = shade > 0 ? `rgb(${shaded.join(' ')})` : content;
      }
    },
    restore() {
      written = undefined;
      for (const { meta, content } of colors) meta.content = content;
    },
  };
}

export type ThemeColor = ReturnType<typeof dimThemeColor>;
