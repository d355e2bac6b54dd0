import { type Context, createContext } from 'react';
import { schemaOf } from 'tessel/core/foundation/kernel/primitive';
import type { SlotPropDeclaration, Values } from 'tessel/core/foundation/kernel/types';
import type { AnyPrimitive, PrimitiveHandle } from './primitive';

/** What the parts below a component's root, or below one of its parts, find. */
export interface ScopeValue {
  handle: PrimitiveHandle;
  /** Slot to what the enclosing part of that slot hands down. */
  around: Record<string, Values>;
  /** Slot to the props of the enclosing part of that slot, as they were given to it. */
  shown: Record<string, Values>;
}

interface Scope {
  context: Context<ScopeValue | null>;
  /** Slots that supply props to the parts inside them. */
  provides: Set<string>;
  /** Slots whose parts are told apart by an item's key. */
  keyed: Set<string>;
}

export function kindOf(declaration: SlotPropDeclaration) {
  return typeof declaration === 'string' ? declaration : declaration.kind;
}

/** The enclosing slot, and its prop, from which a slot prop takes its value. */
export function originOf(name: string, declaration: SlotPropDeclaration) {
  if (typeof declaration === 'string' || !declaration.from) return undefined;
  const [slot = '', prop = name] = declaration.from.split('.');
  return { slot, prop, required: declaration.required ?? false };
}

const scopes = new WeakMap<AnyPrimitive, Scope>();

export function scopeOf(primitive: AnyPrimitive): Scope {
  const known = scopes.get(primitive);
  if (known) return known;
  const scope: Scope = {
    context: createContext<ScopeValue | null>(null),
    provides: new Set(),
    keyed: new Set(),
  };
  for (const [slot, props] of Object.entries(schemaOf(primitive).slots)) {
    for (const [name, declaration] of Object.entries(props)) {
      const origin = originOf(name, declaration);
      if (origin) scope.provides.add(origin.slot);
      if (kindOf(declaration) === 'key') scope.keyed.add(slot);
    }
  }
  scopes.set(primitive, scope);
  return scope;
}

const rootValues = new WeakMap<PrimitiveHandle, ScopeValue>();

/** The scope right below a component's root; the same one for the same handle. */
export function rootScope(handle: PrimitiveHandle) {
  let value = rootValues.get(handle);
  if (!value) {
    value = { handle, around: {}, shown: {} };
    rootValues.set(handle, value);
  }
  return value;
}
