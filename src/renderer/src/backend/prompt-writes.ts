import type { ConvexReactClient } from 'convex/react';
import { aging } from '@/shared/clock';

/**
 * By itself the backend's client keeps a write that it can't send, and sends it whenever the
 * connection is back: a raid alert could go out an hour after the raid. Here a write goes out now or
 * not at all.
 */

/** A connection that is back so soon was never missed. */
const GAP_MS = 1000;
/** How long after its first try a write may still be sent again. */
const LATE_MS = 30_000;

/** Nothing was sent. */
export class Offline extends Error {
  override message = "You were offline, so nothing was sent. Try again once you're connected.";
}

/** It was sent, and nobody knows what came of it. */
export class Unanswered extends Error {
  override message = 'No answer came. It may have worked all the same.';
}

const TOO_LATE = 'Too late to be sent again';
const UNANSWERED = [TOO_LATE, 'Connection lost while action was in flight'];

function outcomeOf<Answer>(answer: Promise<Answer>) {
  return answer.catch((cause: unknown) => {
    const lost = UNANSWERED.some((text) => cause instanceof Error && cause.message.includes(text));
    throw lost ? new Unanswered() : cause;
  });
}

/** Makes a client refuse what it can't send. */
export function promptWrites<Client extends ConvexReactClient>(client: Client): Client {
  const { mutation, action } = client;

  function connected() {
    return new Promise<void>((resolve, reject) => {
      const stop = client.subscribeToConnectionState(({ isWebSocketConnected }) => {
        if (isWebSocketConnected) settle(resolve);
      });
      const timer = setTimeout(() => settle(() => reject(new Offline())), GAP_MS);
      function settle(end: () => void) {
        stop();
        clearTimeout(timer);
        end();
      }
    });
  }

  function whenConnected<Answer>(write: () => Promise<Answer>) {
    const now = client.connectionState().isWebSocketConnected;
    return outcomeOf(now ? write() : connected().then(write));
  }

  client.mutation = (...call) => whenConnected(() => Reflect.apply(mutation, client, call));
  client.action = (...call) => whenConnected(() => Reflect.apply(action, client, call));
  return client;
}

const MUTATION = /^{"type":"Mutation","requestId":(\d+)/;

/**
 * A new connection starts with all writes that the last one left unanswered. Those that have become
 * late are answered here, as failed, and not sent.
 */
export function promptSocket(Socket: typeof WebSocket | undefined) {
  if (!Socket) return undefined;
  /** How long ago each write was sent first. */
  const firstSent = new Map<string, () => number>();
  return class extends Socket {
    override send(data: string) {
      const [, id] = MUTATION.exec(data) ?? [];
      if (id === undefined) return super.send(data);
      const age = firstSent.get(id) ?? aging();
      firstSent.set(id, age);
      if (age() < LATE_MS) return super.send(data);
      const answer = {
        type: 'MutationResponse',
        requestId: Number(id),
        success: false,
        result: TOO_LATE,
        logLines: [],
      };
      setTimeout(() => {
        this.onmessage?.(new MessageEvent('message', { data: JSON.stringify(answer) }));
      });
    }
  };
}
