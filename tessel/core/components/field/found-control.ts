/*
 * Finds a control inside the root that no control part renders, and writes the field's id, name
 * and ARIA attributes on it directly. Changes in the tree or store lead to a new search and a
 * write, and changes to the control's own id, name or description lead to another write. A record
 * for each control tells what a field wrote from what the page wrote, so later writes replace or
 * remove the former and spare the latter.
 */
import { fieldControlId } from '../../foundation/forms/form';
import { madeLabel } from '../../foundation/kernel/attributes';
import type { Attributes, Cleanup, Store } from '../../foundation/kernel/types';
import { controlAttrs, type FieldApi, type FieldState, idsOf } from './field-api';

interface Gifts {
  attrs: Map<string, string>;
  descriptions: string[];
  name?: string;
}

/** What controls got from fields, which take back that and nothing else. */
const given = new WeakMap<Element, Gifts>();

/**
 * The record hangs on the element rather than on one binding, so a field bound later to the same
 * control still knows which values came from a field.
 */
function giftsOf(control: Element): Gifts {
  const gifts = given.get(control) ?? { attrs: new Map(), descriptions: [] };
  given.set(control, gifts);
  return gifts;
}

/**
 * A label reference is foreign if it is neither the value written here nor one recognised by
 * madeLabel. Such a reference is kept, and the field's labels aren't written over it.
 */
function isForeignLabel(control: Element, ours: string | undefined) {
  const label = control.getAttribute('aria-labelledby');
  return label !== null && label !== ours && !madeLabel(label);
}

function writeAttrs(control: Element, attrs: Attributes, written: Gifts['attrs']) {
  for (const [name, value] of Object.entries(attrs)) {
    if (name === 'aria-labelledby' && isForeignLabel(control, written.get(name))) continue;
    if (value === undefined) {
      // Deleting from the record returns true just for names written here, so an attribute that
      // the page set itself isn't removed.
      if (written.delete(name)) control.removeAttribute(name);
    } else if (control.getAttribute(name) !== value) {
      // Recorded just when it is really written. A value that already matched stays unrecorded and
      // so belongs to the page.
      control.setAttribute(name, value);
      written.set(name, value);
    }
  }
}

function writeName(control: Element, name: string | undefined, gifts: Gifts) {
  if (!control.matches('input, select, textarea')) return;
  const current = control.getAttribute('name');
  // A name that the page chose wins. If the field gave "email" and the page changed it to "mail",
  // it is left alone from then on, but a name that was removed is given again.
  if (current !== null && current !== gifts.name) return;
  gifts.name = name;
  if (name === undefined) {
    if (current !== null) control.removeAttribute('name');
  } else if (current !== name) {
    control.setAttribute('name', name);
  }
}

/** Serves a control that isn't the kit's: it gets in the page what others get when they render. */
export function bindFoundControl(
  root: HTMLElement,
  api: FieldApi,
  store: Store<FieldState>,
): Cleanup {
  const { internal } = api;
  let control: HTMLElement | undefined;
  let released = false;

  function write() {
    if (!control || !root.contains(control) || internal.hasControlPart()) return;
    const state = store.get();
    const gifts = giftsOf(control);
    // Takes the field's earlier ids out before new ones are added. With "hint f1-error" in the
    // attribute and "f1-error" given before, "hint" remains as the page's own, so an error that
    // has gone doesn't linger.
    const own = idsOf(control.getAttribute('aria-describedby')).filter(
      (id) => !gifts.descriptions.includes(id),
    );
    const props = { id: control.id, describedBy: own.join(' ') };
    // The id is left out because adopt takes care of it.
    const { id: _kept, ...attrs } = controlAttrs(state, { id: api.id, props });
    writeAttrs(control, attrs, gifts.attrs);
    // Ids that the page already had aren't counted as given, so they survive when the field drops
    // them.
    gifts.descriptions = idsOf(attrs['aria-describedby'] ?? null).filter((id) => !own.includes(id));
    writeName(control, state.name, gifts);
  }

  function adopt(el: HTMLElement) {
    if (!el.id) el.id = fieldControlId(api.id);
    internal.adopt(el);
  }

  const changes = new MutationObserver((records) => {
    if (control && records.some(({ attributeName }) => attributeName === 'id')) adopt(control);
    // Writing sets off this observer again, but the second pass finds the values equal and changes
    // nothing, so it comes to rest.
    write();
  });

  function find() {
    if (released || internal.hasControlPart()) return;
    const found = api.control;
    if (found !== control) {
      changes.disconnect();
      // Set before adopting, so a search started by the state change of adopt sees the same
      // control and doesn't adopt it twice.
      control = found;
      if (found) {
        adopt(found);
        // A framework may take back the name that it knows nothing of.
        changes.observe(found, { attributeFilter: ['id', 'aria-describedby', 'name'] });
      }
    }
    write();
  }

  const tree = new MutationObserver(find);
  tree.observe(root, { subtree: true, childList: true, attributeFilter: ['role', 'data-slot'] });
  // The first search waits a microtask, so the rest of the current binding can finish. If the
  // field is unbound before then, the released flag makes the search do nothing.
  queueMicrotask(find);
  const unsubscribe = store.subscribe(find);
  return () => {
    released = true;
    unsubscribe();
    tree.disconnect();
    changes.disconnect();
  };
}
