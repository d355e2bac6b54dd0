import {
  type ComponentPropsWithRef,
  type CSSProperties,
  type FunctionComponent,
  type JSX,
  type ReactElement,
  type ReactNode,
  useContext,
  useId,
} from 'react';
import { schemaOf } from 'tessel/core/foundation/kernel/primitive';
import type {
  AnyApi,
  Primitive,
  SlotPropsSchema,
  Values,
} from 'tessel/core/foundation/kernel/types';
import { usePart } from './part';
import { type AnyPrimitive, HandleScope, usePrimitive } from './primitive';
import { kindOf, originOf, type ScopeValue, scopeOf } from './scope';

type Tag = keyof JSX.IntrinsicElements;

type Pascal<Name extends string> = Name extends `${infer Head}-${infer Rest}`
  ? `${Capitalize<Head>}${Pascal<Rest>}`
  : Capitalize<Name>;

/** A value, or a function that gives it for the part's state. */
type FromState<Value> = Value | ((state: Values) => Value);

type OwnProps = 'className' | 'style' | 'children' | 'render';

/** What an author renders in place of a part's own element. */
// biome-ignore lint/suspicious/noExplicitAny: whatever element the author renders takes them
export type Render = ReactElement | ((props: any, state: any) => ReactNode);

/** The props of a part's element; `render` replaces the element itself. */
export type PartProps<Element extends Tag, SlotProps extends object = object> = Omit<
  ComponentPropsWithRef<Element>,
  keyof SlotProps | OwnProps
> &
  SlotProps & {
    className?: FromState<string | undefined>;
    style?: FromState<CSSProperties | undefined>;
    children?: FromState<ReactNode>;
    render?: Render;
  };

type Tags = Record<string, Tag>;

type PropsOf<Slots, Slot> = Slot extends keyof Slots ? Slots[Slot] & object : object;

type PartSet<Options extends object, Slots extends object, Given extends Tags> = {
  Root: FunctionComponent<
    Options &
      (Given extends { root: infer Root extends Tag }
        ? PartProps<Root, Options & PropsOf<Slots, 'root'>>
        : { children?: ReactNode })
  >;
} & {
  [Slot in Exclude<keyof Given, 'root'> & string as Pascal<Slot>]: FunctionComponent<
    PartProps<Given[Slot], PropsOf<Slots, Slot>>
  >;
};

function pascal(name: string) {
  return name.replace(/(?:^|-)(\w)/g, (_start, letter: string) => letter.toUpperCase());
}

/** Divides props into those that a schema names and the rest. */
function split(props: Values, schema: object): [Values, Values] {
  const named: Values = {};
  const rest: Values = {};
  for (const name in props) (Object.hasOwn(schema, name) ? named : rest)[name] = props[name];
  return [named, rest];
}

function createRoot(primitive: AnyPrimitive, tag: Tag | undefined) {
  const schema = schemaOf(primitive);

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when a module loads
  function RenderedRoot(props: Values) {
    const [options, rest] = split(props, schema.options);
    const handle = usePrimitive(primitive, options);
    const [slotProps, user] = split(rest, schema.slots.root ?? {});
    return usePart(handle, 'root', slotProps, user, tag);
  }

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when a module loads
  function Root({ children, ...props }: Values) {
    const [options] = split(props, schema.options);
    return <HandleScope handle={usePrimitive(primitive, options)}>{children}</HandleScope>;
  }

  return tag ? RenderedRoot : Root;
}

/** Fills in the slot props that come from the enclosing parts. */
function takeFromAround(
  slotProps: Values,
  schema: SlotPropsSchema,
  scope: ScopeValue | null,
  complain: (slot: string) => never,
) {
  for (const [name, declaration] of Object.entries(schema)) {
    const origin = originOf(name, declaration);
    if (!origin || slotProps[name] !== undefined) continue;
    const around = scope?.around[origin.slot];
    if (around) slotProps[name] = around[origin.prop];
    else if (origin.required) complain(origin.slot);
  }
}

function createPart(primitive: AnyPrimitive, slot: string, tag: Tag) {
  const schema = schemaOf(primitive).slots[slot] ?? {};
  const prefix = pascal(primitive.name);
  const declarations = Object.entries(schema);
  const idNames = declarations.filter(([, each]) => kindOf(each) === 'id').map(([name]) => name);
  const keyName = declarations.find(([, each]) => kindOf(each) === 'key')?.[0];
  const complain = (outer: string): never => {
    const [part, around] = [prefix + pascal(slot), prefix + pascal(outer)];
    throw new Error(`<${part}> must be used inside <${around}>.`);
  };

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when a module loads
  return function Part(props: Values) {
    const scope = useContext(scopeOf(primitive).context);
    const [slotProps, user] = split(props, schema);
    if (props.id !== undefined) user.id = props.id;
    for (const name of idNames) {
      // biome-ignore lint/correctness/useHookAtTopLevel: a slot's schema never changes
      const made = useId();
      slotProps[name] ??= made;
    }
    if (keyName && slotProps.id === undefined) {
      slotProps.id = scope?.handle.api.internal.keyOf(slotProps[keyName]);
    }
    takeFromAround(slotProps, schema, scope, complain);
    return usePart(primitive, slot, slotProps, user, tag);
  };
}

/** Builds a component's parts: a root, and one component for each further slot in `tags`. */
export function createParts<
  State extends object,
  Api extends AnyApi,
  Options extends object,
  Slots extends object,
  const Given extends Tags,
>(primitive: Primitive<State, Api, Options, Slots>, tags: Given): PartSet<Options, Slots, Given> {
  const prefix = pascal(primitive.name);
  const set: Record<string, FunctionComponent<Values>> = {
    Root: Object.assign(createRoot(primitive, tags.root), { displayName: prefix }),
  };
  for (const [slot, tag] of Object.entries(tags)) {
    if (slot === 'root') continue;
    set[pascal(slot)] = Object.assign(createPart(primitive, slot, tag), {
      displayName: prefix + pascal(slot),
    });
  }
  return set as unknown as PartSet<Options, Slots, Given>;
}
