import { zoomOf } from '../ranking/row-room';

/** Whether a header's controls stand side by side, and what they would need for it. */
export interface HeaderFit {
  fit: 'full' | 'narrow';
  fullNeed: number;
  /** How wide the controls were last, while narrow. */
  narrowContent: number | null;
}

interface HeaderMeasurement {
  room: number;
  content: number;
}

export const FULL_HEADER: HeaderFit = { fit: 'full', fullNeed: 0, narrowContent: null };

/** Turns back to the full form only where it will stay, so that a header never flickers. */
export function nextHeaderFit(
  { fit, fullNeed, narrowContent }: HeaderFit,
  { room, content }: HeaderMeasurement,
): HeaderFit {
  if (fit === 'full') {
    return { fit: content > room ? 'narrow' : 'full', fullNeed: content, narrowContent: null };
  }
  // Squeezed, the controls are as wide as they may be, and don't tell what they need.
  if (content >= room) return { fit, fullNeed, narrowContent };
  const need = fullNeed + (narrowContent === null ? 0 : content - narrowContent);
  if (room >= need) return { fit: 'full', fullNeed: need, narrowContent: null };
  return { fit: 'narrow', fullNeed: need, narrowContent: content };
}

type Stop = () => void;

/** Measures now and whenever one of the elements changes its size. */
function measureWith(elements: (Element | null)[], measure: () => void): Stop {
  const observer = new ResizeObserver(measure);
  for (const element of elements) if (element) observer.observe(element);
  measure();
  return () => observer.disconnect();
}

export function followHeaderRoom(update: (measurement: HeaderMeasurement) => void) {
  return (row: HTMLElement | null): Stop | undefined => {
    const controls = row?.querySelector<HTMLElement>('[data-header-controls]');
    if (!row || !controls) return undefined;
    const chrome = row.querySelector<HTMLElement>('[data-header-chrome]');
    return measureWith([row, controls, chrome], () => {
      const { paddingLeft, paddingRight, columnGap } = getComputedStyle(row);
      const gap = Number.parseFloat(columnGap) || 0;
      update({
        room: row.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight),
        content: controls.offsetWidth + (chrome ? chrome.offsetWidth + gap : 0),
      });
    });
  };
}

const TITLE_HEIGHT = '--bv-title-h';

/** Tells the card around a title row how high its title band is, for the card to paint it. */
export function followTitleBand(row: HTMLElement | null): Stop | undefined {
  const card = row?.closest<HTMLElement>('.bv-meter-shell');
  if (!row || !card) return undefined;
  const stop = measureWith([row, card], () => {
    const { height, bottom } = row.getBoundingClientRect();
    const end = row.nextElementSibling?.getBoundingClientRect().top ?? bottom;
    const reach = height > 0 ? end - card.getBoundingClientRect().top : 0;
    card.style.setProperty(TITLE_HEIGHT, `${Math.max(reach / zoomOf(card), 0)}px`);
  });
  return () => {
    stop();
    card.style.removeProperty(TITLE_HEIGHT);
  };
}
