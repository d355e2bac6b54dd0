/**
 * The only way to the backend. Each of its functions is declared once, in `functions/AREA.ts`:
 *
 *     settings: question<{ guildId: string }>('guildLeaveOfAbsence:getSettings').answers(settings),
 *     endEarly: order<{ guildId: string; loaId: string }>('guildLeaveOfAbsence:endEarly'),
 *
 * Components ask with `useAnswer`, or `usePages` for long lists, and change things with `useOrder`.
 * Other code uses `ask`, `follow` and `send`. Whichever it is, an answer is rebuilt by its reader
 * (`shared/readers.ts`), so that nothing malformed gets in, and an order goes out now or not at all
 * (`prompt-writes.ts`).
 */
import { makeFunctionReference } from 'convex/server';
import { either, named, type Reader } from '@/shared/readers';
import { backendClient } from './page-clients';
import { Unanswered } from './prompt-writes';

type NoArgs = Record<string, never>;

export interface Question<Args, Answer> {
  name: string;
  read: Reader<Answer>;
  /** Exists for the compiler alone. */
  takes?: Args;
}

export interface Order<Args, Answer> {
  kind: 'mutation' | 'action';
  name: string;
  /** Null when the answer says nothing, or can't be read: the order was carried out all the same. */
  read: Reader<Answer | null>;
  /** The argument by which the backend knows an order that is given again, and how it begins. */
  id: { name: string; start: string } | null;
  takes?: Args;
}

/** An answer that comes again unchanged isn't read again. */
function remembering<Answer>(read: Reader<Answer>): Reader<Answer> {
  const known = new WeakMap<object, Answer>();
  return (value) => {
    if (typeof value !== 'object' || value === null) return read(value);
    if (!known.has(value)) known.set(value, read(value));
    return known.get(value) as Answer;
  };
}

export function question<Args extends object = NoArgs>(name: string) {
  return {
    answers: <Answer>(read: Reader<Answer>): Question<Args, Answer> => ({
      name,
      read: remembering(named(name, read)),
    }),
  };
}

function ordering<Args, Answer>(fields: Order<Args, Answer>) {
  return {
    ...fields,
    answers: <Next>(read: Reader<Next>) =>
      ordering<Args, Next>({
        ...fields,
        // Null may be an answer, too.
        read: either(named(fields.name, read), () => null),
      }),
    /** Names the argument that makes giving it again safe. `useOrder` fills it in. */
    knownBy: <Id extends keyof Args & string>(name: Id, start = '') =>
      ordering<Omit<Args, Id> & Partial<Pick<Args, Id>>, Answer>({
        ...fields,
        id: { name, start },
      }),
  };
}

const declaring =
  (kind: 'mutation' | 'action') =>
  <Args extends object = NoArgs>(name: string) =>
    ordering<Args, null>({ kind, name, read: () => null, id: null });

export const order = declaring('mutation');

/** An order that the backend carries out with the help of others, such as Discord. */
export const action = declaring('action');

/** What the backend says now. While there is no connection, the answer waits for it. */
export async function ask<Args extends object, Answer>(
  { name, read }: Question<Args, Answer>,
  args: Args,
): Promise<Answer> {
  return read(await backendClient.query(makeFunctionReference<'query'>(name), args));
}

/** Hands on each answer, or the failure in its place, until the returned function is called. */
export function follow<Args extends object, Answer>(
  { name, read }: Question<Args, Answer>,
  args: Args,
  onAnswer: (answer: Answer) => void,
  onFailure: (cause: unknown) => void,
): () => void {
  const watch = backendClient.watchQuery(makeFunctionReference<'query'>(name), args);
  function update() {
    let answer: Answer;
    try {
      const latest = watch.localQueryResult();
      if (latest === undefined) return;
      answer = read(latest);
    } catch (cause) {
      return onFailure(cause);
    }
    onAnswer(answer);
  }
  const stop = watch.onUpdate(update);
  // Somebody else may have the answer already, and then no update comes.
  update();
  return stop;
}

/**
 * Tells one connection from the next; null while there is none. What was heard by an earlier one may
 * no longer hold.
 */
export function currentConnection(): number | null {
  const { isWebSocketConnected, connectionCount } = backendClient.connectionState();
  return isWebSocketConnected ? connectionCount : null;
}

/** Carries out an order, however long it takes. */
export async function deliver<Args extends object, Answer>(
  { kind, name, read }: Order<Args, Answer>,
  args: Args,
): Promise<Answer | null> {
  const answer =
    kind === 'mutation'
      ? await backendClient.mutation(makeFunctionReference<'mutation'>(name), args)
      : await backendClient.action(makeFunctionReference<'action'>(name), args);
  return read(answer);
}

/** How long an order may take before nobody can tell what comes of it. */
export const PATIENCE_MS = 10_000;

/**
 * An order outside the components. It fails as `Offline`, as `Unanswered`, or with the refusal of
 * the backend.
 */
export async function send<Args extends object, Answer>(
  order: Order<Args, Answer>,
  args: Args,
  patienceMs = PATIENCE_MS,
): Promise<Answer | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Unanswered()), patienceMs);
  });
  return Promise.race([deliver(order, args), late]).finally(() => clearTimeout(timer));
}
