/**
 * A record of dynamic values: a state, options, props or a patch. A name that holds no value is
 * unset, which is distinct from null.
 */
// biome-ignore lint/suspicious/noExplicitAny: the kernel passes on what each component defines
export type Values = Record<string, any>;

// biome-ignore lint/suspicious/noExplicitAny: the api's type is known where a component defines it
export type AnyApi = any;

// biome-ignore lint/suspicious/noExplicitAny: stands for the state of components of every kind
export type AnyState = any;

/** Attributes as text; an unset one isn't written. */
export type Attributes = Record<string, string | undefined>;

export type Cleanup = () => void;

/** The answer of a function that need not answer. */
// biome-ignore lint/suspicious/noConfusingVoidType: lets such functions go without a return
export type Optional<Answer> = Answer | null | undefined | void;

export type InputSource = 'keyboard' | 'mouse' | 'touch' | 'pen' | 'virtual' | 'programmatic';

export type ChangeSource = InputSource | 'agent';

/** What the caller of a change or commit function says about it. */
export interface GivenDetails {
  reason: string;
  event?: Event;
  source?: ChangeSource;
  // biome-ignore lint/suspicious/noExplicitAny: components add fields of their own
  [extra: string]: any;
}

/** What a commit callback gets. */
export interface CommitDetails extends GivenDetails {
  source: ChangeSource;
}

/** What a change callback gets; canceling keeps the state as it was. */
export interface ChangeDetails extends CommitDetails {
  cancel(): void;
  readonly canceled: boolean;
}

/** Reports a change of a state key and answers whether it went through. */
export type Change = (key: string, value: unknown, details: GivenDetails) => boolean;

export type Commit = (key: string, value: unknown, details: GivenDetails) => void;

export type SourceResolver = (reason: string, event?: Event) => ChangeSource;

/**
 * `liveOnly`: only live keys changed. `delivered`: the patch came from the options. `changed`: the
 * changed keys, empty when the store was merely touched.
 */
export type StoreListener = (liveOnly: boolean, delivered: boolean, changed: string[]) => void;

export type Fanout = (
  changed: string[],
  previous: Values,
  notify: (listener: StoreListener) => void,
) => void;

export interface Store<State extends object = Values> {
  get(): State;
  set(patch: Partial<State>, delivered?: boolean): void;
  subscribe(listener: StoreListener): Cleanup;
  setFanout(next: Fanout | undefined): void;
  follow(read: ((state: State) => Partial<State> | undefined) | undefined): void;
  view<Result>(next: State, read: () => Result): Result;
}

type ValueKind = 'boolean' | 'string' | 'number' | 'value' | 'callback' | 'list' | 'action' | 'id';

/** What an option holds, or how a host that has attributes instead reads it from one. */
export type OptionKind = ValueKind | ((attribute: string | null) => unknown);

type SlotPropKind = ValueKind | 'key';

export type SlotPropDeclaration =
  | SlotPropKind
  | {
      kind: SlotPropKind;
      /** An enclosing slot, or its slot and prop joined by a point, that supplies the value. */
      from?: string;
      required?: boolean;
    };

export type SlotPropsSchema = Record<string, SlotPropDeclaration>;

/** What attributes, states and presence are computed from. There is no api while asleep. */
export interface PartView<Api = AnyApi, Props extends object = Values> {
  id: string;
  key: string;
  props: Props;
  api: Api;
}

/** What event handlers and presses get. */
export interface PartContext<
  State extends object = Values,
  Api = AnyApi,
  Props extends object = Values,
> extends PartView<Api, Props> {
  el: HTMLElement;
  store: Store<State>;
}

/** Keeps attributes on a part's element current without rendering. */
export interface LiveWriter<State extends object = Values, Api = AnyApi> {
  read(state: State, view: PartView<Api>): Attributes;
  attach(part: Part, el: HTMLElement): Cleanup;
}

/** Keeps a few of a part's rendered attributes current between renders. */
export interface DirectWriter {
  names: string[];
  attach(part: Part, el: HTMLElement): Cleanup;
}

/** The changes that the parts of a slot hear. */
export interface Selection {
  reading(part: Part, props: Values): Map<string, readonly unknown[]>;
  selection(part: Part, props: Values): string;
  subscribe(part: Part, listener: StoreListener, props: Values): Cleanup;
}

type SlotHandlers<State extends object = Values, Api = AnyApi, Props extends object = Values> = {
  [Kind in keyof HTMLElementEventMap]?: (
    event: HTMLElementEventMap[Kind],
    context: PartContext<State, Api, Props>,
  ) => void;
};

/** What the elements of one slot get. The methods run with the part's current props. */
export interface SlotDefinition<
  State extends object = Values,
  Api = AnyApi,
  Props extends object = Values,
> {
  props?: SlotPropsSchema;
  /** Wins over a role among the attributes, also when it answers none. */
  role?: string | ((state: State, view: PartView<Api, Props>) => string | undefined);
  attrs?(state: State, view: PartView<Api, Props>): Attributes;
  /** The state that the part's component renders from. */
  state?(state: State, view: PartView<Api, Props>): Values;
  present?(state: State, view: PartView<Api, Props>): boolean | null | undefined;
  on?: SlotHandlers<State, Api, Props>;
  press?(context: PartContext<State, Api, Props>, event: MouseEvent): void;
  /** Runs when the part gets its element, but not before the instance is awake. */
  bind?(el: HTMLElement, part: Part<State, Api, Props>): Optional<Cleanup>;
  /** Like `bind`, but also while the instance is asleep and has no api. */
  asleep?(el: HTMLElement, part: Part<State, Api, Props>): Optional<Cleanup>;
  live?: LiveWriter<State, Api>;
  direct?: DirectWriter;
  selects?: Selection;
}

export type SlotMap = Record<string, SlotDefinition>;

/** One element's share of an instance. It has every field of a part's context. */
export interface Part<State extends object = Values, Api = AnyApi, Props extends object = Values> {
  readonly slot: string;
  readonly key: string;
  /** The instance's id. */
  readonly id: string;
  /** Read anew each time; none while the instance is asleep. */
  readonly api: Api;
  readonly store: Store<State>;
  readonly owner: Owner;
  props: Props;
  el: HTMLElement | undefined;
  leases: number;
  /** The current binding's token. */
  binding?: object;
  ref?: PartRef;
  /** The id that the author gave this part's element. */
  own?: string;
  propsListeners?: Set<() => void>;
}

export type PartRef = (el: HTMLElement | null) => void;

/** Who renders a part's element, and which events it delivers by itself. */
export interface Host {
  by: 'core' | 'framework';
  attaches: 'all' | readonly string[];
}

/** What the parts of one instance share. */
export interface Owner {
  readonly name: string;
  readonly label: string;
  readonly slots: SlotMap;
  readonly parts: Map<string, Part>;
  released: Part[];
  sleeping?: { wake: () => void; binds: Set<() => void> };
  named?: Set<Part>;
  aliases?: { renders: number; ids: Map<string, string> };
  unread?: Set<Part>;
  tookId?: boolean;
}

export type OptionsListener = (
  options: Values,
  synced: Values | undefined,
) => Optional<ChangeSource>;

/** What an api is built from. */
export interface PrimitiveContext<State extends object = Values, Options extends object = Values> {
  readonly id: string;
  readonly label: string;
  readonly store: Store<State>;
  /** The options as they are now. */
  options(): Options;
  /** Hears every hand-over of options; may answer the source of the change they bring. */
  onOptions(listener: OptionsListener): void;
  onDestroy(cleanup: Cleanup): void;
  parts(): Part[];
  /** A part's element while it is in the document; without a key, the slot's first. */
  element(slot: string, key?: string): HTMLElement | undefined;
  props(slot: string, key?: string): Values | undefined;
}

/** The part of a context that reporting changes needs. */
export type ChangeContext = Pick<PrimitiveContext, 'id' | 'store' | 'options' | 'onOptions'>;

export type SlotMaker<State extends object, Api> = <Props extends object = Values>(
  definition: SlotDefinition<State, Api, Props>,
) => SlotDefinition<State, Api, Props>;

export interface PrimitiveDefinition<
  State extends object = Values,
  Api = AnyApi,
  Options extends object = Values,
  Slots extends object = Record<string, Values>,
> {
  /** Also the root part's `data-slot`, and the start of every other part's. */
  name: string;
  label?: string;
  options: Record<string, OptionKind>;
  state(options: Options & { id: string }): State;
  /** The state that options impose: controlled keys and mirrored options. */
  sync?(options: Options & { id: string }): Partial<State>;
  /** Keys that change so often that parts follow them without rendering. */
  live?: readonly (keyof State & string)[];
  slots(slot: SlotMaker<State, Api>): {
    [Slot in keyof Slots]: SlotDefinition<State, Api, Slots[Slot] & object>;
  };
  api(context: PrimitiveContext<State, Options>): Api;
  asleep?(options: Options & { id: string }): boolean;
}

/** Adds slots, and members of the api, to one instance. */
export interface Feature<Api = AnyApi> {
  slots?: SlotMap;
  extend?(api: Api): void;
}

export interface PrimitiveInstance<
  State extends object = Values,
  Api = AnyApi,
  Options extends object = Values,
> {
  readonly name: string;
  readonly id: string;
  get(): State;
  subscribe(listener: StoreListener): Cleanup;
  /** Reading it wakes a sleeping instance. */
  readonly api: Api;
  part(slot: string, props?: Values, rendering?: boolean): Part;
  use(feature: Feature<Api>): void;
  /** The state that these options would bring, or nothing when they change nothing. */
  preview(next: Options): State | undefined;
  /** Runs `read` while everything it reads sees `state` and the props of the parts around. */
  view<Result>(state: State, read: () => Result, around?: Record<string, Values>): Result;
  setOptions(next: Options): void;
  // For a host whose options are there to be read, and not handed over as React does it.
  startState(next: Options): State;
  follow(current: () => Options): OptionsReader<State, Options>;
  destroy(): void;
}

type OptionsReader<State extends object = Values, Options extends object = Values> = (
  state?: State,
  before?: Options,
) => Partial<State> | undefined;

/** Makes instances of one component. */
export interface Primitive<
  State extends object = Values,
  Api = AnyApi,
  Options extends object = Values,
  Slots extends object = Record<string, Values>,
> {
  (options: Options & { id: string }): PrimitiveInstance<State, Api, Options>;
  readonly name: string;
  readonly options: Record<string, OptionKind>;
  readonly slots: { [Slot in keyof Slots]: SlotDefinition<State, Api, Slots[Slot] & object> };
}

export interface PrimitiveSchema {
  options: Record<string, OptionKind>;
  slots: Record<string, SlotPropsSchema>;
}
