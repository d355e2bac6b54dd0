/*
 * Writes attributes and inline styles straight to elements between or beside a framework's
 * renders, without taking over what others put there. `applyAttrs` does this per channel: it
 * flattens the attributes into a map, drops names that belong to someone else, removes what the
 * channel wrote before and no longer wants, then writes the rest and records it. `live` gives each
 * part a channel of its own and clears it on detach. `direct` uses no channel; it tells its own
 * values from the author's by comparing the element with the attributes it last saw.
 */
import { authorOwned, MADE_ID, madeLabel } from './attributes';
import { attrs as attrsOf, liveAttrs, subscribe } from './parts';
import type { Attributes, DirectWriter, LiveWriter, PartView, Values } from './types';

/**
 * Attributes and style declarations share one map. A declaration is stored under its prefixed
 * property, so `color: red` becomes `style:color` with the value `red`.
 */
type Written = Map<string, string>;

const STYLE = 'style:';

/** What each channel wrote on an element, so that it takes back that and nothing else. */
const channels = new WeakMap<Element, Map<string, Written>>();

function toWrite(attrs: Attributes) {
  const next: Written = new Map();
  for (const declaration of attrs.style?.split(';') ?? []) {
    const colon = declaration.indexOf(':');
    // Skips pieces without a property name, such as the empty one after a closing semicolon.
    if (colon < 1) continue;
    next.set(STYLE + declaration.slice(0, colon).trim(), declaration.slice(colon + 1).trim());
  }
  for (const name in attrs) {
    const value = attrs[name];
    // An undefined value counts as absent, so an attribute written earlier gets removed; an empty
    // string is written.
    if (name !== 'style' && value !== undefined) next.set(name, value);
  }
  return next;
}

/** Names that the element has from someone else, and that this channel therefore leaves alone. */
function foreignNames(
  el: HTMLElement,
  next: Written,
  previous: Written,
  all: Map<string, Written> | undefined,
) {
  const foreign = new Set<string>();
  // Names written before count too: if the author has since replaced such a value, it must not be
  // removed just because the channel drops the name.
  const concerns = (name: string) => next.has(name) || previous.has(name);
  const isWritten = (name: string, value: string) =>
    !!all && [...all.values()].some((written) => written.get(name) === value);

  if (concerns('id')) {
    const id = el.getAttribute('id');
    const ours = !id || id === previous.get('id');
    // A foreign id stays, unless it starts with `MADE_ID` and no channel has it on record; then it
    // may be replaced.
    if (!ours && (!id.startsWith(MADE_ID) || isWritten('id', id))) foreign.add('id');
  }
  for (const name of authorOwned) {
    if (!concerns(name)) continue;
    const value = el.getAttribute(name);
    if (value === null || value === next.get(name) || isWritten(name, value)) continue;
    if (name === 'aria-labelledby' && madeLabel(value)) continue;
    foreign.add(name);
  }
  return foreign;
}

function isTextField(el: HTMLElement): el is HTMLInputElement | HTMLTextAreaElement {
  if (el.localName === 'textarea') return true;
  // A file input is left out because browsers throw when a script sets its value to anything but
  // an empty string.
  return el.localName === 'input' && (el as HTMLInputElement).type !== 'file';
}

function write(el: HTMLElement, name: string, value: string) {
  if (name.startsWith(STYLE)) {
    const property = name.slice(STYLE.length);
    if (el.style.getPropertyValue(property) !== value) el.style.setProperty(property, value);
    return;
  }
  if (el.getAttribute(name) !== value) el.setAttribute(name, value);
  // Once a field was typed into, its attribute no longer changes what it holds.
  if (name === 'value' && isTextField(el) && el.value !== value) el.value = value;
}

/** Brings an element up to date with one channel's attributes and leaves all others alone. */
export function applyAttrs(el: HTMLElement, attrs: Attributes, channel = 'render') {
  const all = channels.get(el);
  const previous: Written = all?.get(channel) ?? new Map();
  const next = toWrite(attrs);
  const foreign = foreignNames(el, next, previous, all);
  // Foreign names also leave the record, so a later call won't remove them as the channel's own.
  for (const name of foreign) next.delete(name);
  for (const name of previous.keys()) {
    if (next.has(name) || foreign.has(name)) continue;
    if (name.startsWith(STYLE)) el.style.removeProperty(name.slice(STYLE.length));
    else el.removeAttribute(name);
  }
  for (const [name, value] of next) write(el, name, value);
  if (all) all.set(channel, next);
  else channels.set(el, new Map([[channel, next]]));
}

/** Attributes that follow fast state: written straight to the element at every change. */
export function live<State extends object = Values>(
  read: (state: State, view: PartView) => Attributes,
): LiveWriter<State> {
  return {
    read,
    attach(part, el) {
      // The part's id keeps two parts on one element from taking back each other's attributes.
      const channel = `live:${part.id}`;
      const update = () => applyAttrs(el, liveAttrs(part), channel);
      update();
      const unsubscribe = subscribe(part, update);
      return () => {
        unsubscribe();
        // Applying nothing removes all that this channel still has on record. Unsubscribing comes
        // first so that no update writes it back.
        applyAttrs(el, {}, channel);
      };
    },
  };
}

/** Keeps some of the attributes that a framework renders current between its renders. */
export function direct(names: string[]): DirectWriter {
  // Outlives a detach, so the next attach to the same element can find what was left on it.
  const written = new WeakMap<Element, Written>();

  return {
    names,
    attach(part, el) {
      let last = attrsOf(part);
      for (const [name, value] of written.get(el) ?? []) {
        // Removes a leftover only if the part no longer has the attribute and nobody has changed
        // its value since.
        if (last[name] === undefined && el.getAttribute(name) === value) el.removeAttribute(name);
      }
      const ours: Written = new Map();
      written.set(el, ours);

      function update() {
        const next = attrsOf(part);
        for (const name of names) {
          const value = next[name];
          const current = el.getAttribute(name);
          if (value === undefined) {
            if (current !== null && current === last[name]) el.removeAttribute(name);
            continue;
          }
          // With `a` last seen, `b` wanted and `c` on the element, an author-owned name keeps `c`,
          // while another name gets `b`. A missing attribute is written in both cases.
          const byAuthor = authorOwned.has(name) && current !== null && current !== last[name];
          if (current === value || byAuthor) continue;
          el.setAttribute(name, value);
          ours.set(name, value);
        }
        // Must follow every update, or the value just written would look like the author's next
        // time.
        last = next;
      }

      update();
      return subscribe(part, update);
    },
  };
}
