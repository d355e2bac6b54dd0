/*
 * Supports searching in a list: it marks matches in item texts, announces result counts and asks
 * for further items near the end of a scroll. Item texts are cached per control and key, and the
 * identity of a cached record tells whether the DOM has to be written again. The announcer and the
 * loader both compare store notifications with what they remember from before. The announcer waits
 * for a pause in typing, while the loader remembers the length it last asked for.
 */
import { flag } from '../kernel/attributes';
import { on, trusted } from '../kernel/events';
import { sourceOf } from '../kernel/modality';
import type { Cleanup, SlotDefinition, Store } from '../kernel/types';
import { announce } from '../platform/announce';
import { type MatchMode, type MatchSegment, matchRanges, matchSegments } from '../text/match';
import type { ListFilter } from './listbox-engine';

/** Typing on within this time puts an announcement off. */
export const ANNOUNCE_DELAY = 500;

/** How near its end a list asks for more, in px. */
const MORE_DISTANCE = 40;

export type ListChange =
  | { type: 'results'; count: number; query: string; loading: boolean }
  | { type: 'removed'; label: string };

export type Announcement = (change: ListChange) => string | null | undefined;

export function describeList(change: ListChange) {
  // The order of the tests matters: loading goes before the count, so 5 items during a load are
  // told as Loading, not as 5 results.
  if (change.type === 'removed') return `${change.label} removed`;
  if (change.loading) return 'Loading';
  if (change.count === 0) return 'No results';
  return change.count === 1 ? '1 result' : `${change.count} results`;
}

/** How matches are marked; a scoring function marks none. */
export function matchMode(filter: ListFilter): MatchMode | undefined {
  return typeof filter === 'string' ? filter : undefined;
}

interface ItemText {
  segments: readonly MatchSegment[];
  matched: boolean;
}

interface TextSource {
  matchQuery(): string;
  matchMode(): MatchMode | undefined;
}

interface TextApi {
  internal: TextSource;
}

interface TextProps {
  text?: string;
  write?: boolean;
  id?: string;
}

interface KnownText {
  text: string;
  query: string;
  state: ItemText;
}

/**
 * Held weakly by control, so a control's records can be collected together with it.
 */
const texts = new WeakMap<TextSource, Map<string, KnownText>>();

/** An item's text cut at its matches; the same record while nothing changes. */
function itemText(source: TextSource, key: string, text: string): ItemText {
  const known = texts.get(source) ?? new Map<string, KnownText>();
  texts.set(source, known);
  const mode = source.matchMode();
  // Without a mode the query counts as empty, so typing doesn't change the records of a list that
  // marks nothing.
  const query = mode ? source.matchQuery() : '';
  const last = known.get(key);
  if (last?.text === text && last.query === query) return last.state;
  const ranges = query.trim() ? matchRanges(text, query, mode) : [];
  let state: ItemText = { segments: matchSegments(text, ranges), matched: ranges.length > 0 };
  // Keeps the old record when the same text still has no match. Going from x to xy without a hit
  // thus yields the identical object, and writeSegments isn't run again.
  if (!state.matched && last?.text === text && !last.state.matched) state = last.state;
  known.set(key, { text, query, state });
  return state;
}

function writeSegments(el: Element, segments: readonly MatchSegment[]) {
  // Plain strings become text nodes in replaceChildren, so markup in an item's text is shown and
  // not parsed.
  const nodes = segments.map(({ text, match }) => {
    if (!match) return text;
    const mark = el.ownerDocument.createElement('mark');
    mark.textContent = text;
    return mark;
  });
  el.replaceChildren(...nodes);
}

/** The text of an item, with what was searched for marked. */
export function itemTextPart<State extends object, Api extends TextApi>(): SlotDefinition<
  State,
  Api,
  TextProps
> {
  return {
    props: { text: 'string', write: 'boolean', id: 'id' },
    state: (_state, { api, key, props }) => itemText(api.internal, key, props.text ?? ''),
    attrs: (_state, { api, key, props }) => ({
      'data-matched': flag(itemText(api.internal, key, props.text ?? '').matched),
    }),
    bind(el, part) {
      if (!part.props.write) return undefined;
      let shown: ItemText | undefined;
      const update = () => {
        const next = itemText(part.api.internal, part.key, part.props.text ?? '');
        // Compares by identity, which works because itemText answers the same record while the
        // result stands.
        if (next === shown) return;
        shown = next;
        writeSegments(el, next.segments);
      };
      update();
      const unsubscribe = part.store.subscribe(update);
      return () => {
        unsubscribe();
        // Replaces the marks by the plain text, read from the props as they are at unbinding.
        el.textContent = part.props.text ?? '';
      };
    },
  };
}

/** Whether assistive technology opened the list, which then wants focus inside. */
export function opensIntoList(event: Event | null | undefined) {
  return !!event && trusted(event) && sourceOf(event) === 'virtual';
}

/** Tells screen readers how many results a query has. */
export function announceResults({
  store,
  query,
  count,
  loading,
  shown,
  silent,
  announcement,
}: {
  store: Pick<Store, 'subscribe'>;
  query(): string;
  count(): number;
  loading(): boolean;
  shown(): boolean;
  silent(): boolean;
  announcement(): Announcement | null | undefined;
}): Cleanup {
  // Starting from the present query means that one already there at the start isn't announced by
  // itself.
  let lastQuery = query();
  let wasLoading = loading();
  // True only after a loading message was due. Results that arrive before that need no message of
  // their own, as the pending timer will tell them.
  let saidLoading = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function speak() {
    saidLoading = false;
    // Checked when the timer fires, not when it is set: the list may have closed or the query been
    // cleared meanwhile.
    if (!shown() || silent() || !query().trim()) return;
    saidLoading = loading();
    const change: ListChange = {
      type: 'results',
      count: count(),
      query: query(),
      loading: saidLoading,
    };
    // Null or undefined from a custom announcement falls back to the default text; an empty string
    // is passed on.
    announce(announcement()?.(change) ?? describeList(change));
  }

  const unsubscribe = store.subscribe(() => {
    const [nextQuery, isLoading] = [query(), loading()];
    const typed = nextQuery !== lastQuery;
    const arrived = wasLoading && !isLoading && saidLoading;
    // Both are stored before the early return, so the next notification is compared with this one
    // even if nothing is said.
    lastQuery = nextQuery;
    wasLoading = isLoading;
    if (!typed && !arrived) return;
    // Restarts the wait: typing at 0 ms and again at 200 ms gives one message at 700 ms.
    clearTimeout(timer);
    timer = setTimeout(speak, ANNOUNCE_DELAY);
  });
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

/** Asks for more items when the end of the list is near: once for each length of the list. */
export function createLoadMore({
  store,
  query,
  count,
  status,
  onLoadMore,
}: {
  store: Pick<Store, 'subscribe'>;
  query(): string;
  count(): number;
  status(): string | null | undefined;
  onLoadMore(): (() => void) | null | undefined;
}) {
  let asked: { count: number; query: string } | undefined;

  // Another list may be just as long as the one that was asked for.
  store.subscribe((liveOnly) => {
    if (liveOnly || !asked) return;
    // Forgets the request when the query changes or the list shrinks. Going from 40 items to 0 and
    // back to 40 therefore asks again.
    if (query() !== asked.query || count() < asked.count) asked = undefined;
  });

  function reached() {
    const load = onLoadMore();
    if (!load || status() === 'loading') return;
    const now = count();
    // The same length is asked for again only after an error, which lets a failed load be retried.
    if (asked?.count === now && status() !== 'error') return;
    // Recorded before the call, so that a load which changes the store at once is compared with
    // this request.
    asked = { count: now, query: query() };
    load();
  }

  return {
    reached,
    // Scroll events of inner elements don't bubble, but capturing on el hears them, so the target
    // may be a scroller inside it.
    bind: (el: Element): Cleanup =>
      on(
        el,
        'scroll',
        ({ target }) => {
          if (!(target instanceof Element)) return;
          const { scrollTop, clientHeight, scrollHeight } = target;
          // With a height of 300 in a content of 1000, this holds from a scrollTop of 660 on.
          if (scrollTop + clientHeight >= scrollHeight - MORE_DISTANCE) reached();
        },
        { capture: true, passive: true },
      ),
  };
}

export type LoadMore = ReturnType<typeof createLoadMore>;
