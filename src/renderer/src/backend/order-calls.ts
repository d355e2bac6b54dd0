import { notifyManager } from '@tanstack/react-query';
import { answeredWithin } from '@/shared/answer-deadline';
import { aging } from '@/shared/clock';
import { deliver, type Order } from './door';
import { queryClient } from './page-clients';

/** For queries that don't follow the backend by themselves: an order makes them read again. */
export const READ_AFTER_ORDERS = { readAfterOrders: true };

const READING_MS = 5000;

/** Live answers know of an order as soon as it is done; the rest of the screen is waited for. */
async function screenRead() {
  const polled = queryClient.invalidateQueries({
    predicate: ({ meta }) => meta?.readAfterOrders === true,
  });
  const lists = queryClient.refetchQueries(
    {
      type: 'active',
      fetchStatus: 'fetching',
      predicate: ({ meta }) => meta?.convexFilterScope !== undefined,
    },
    { cancelRefetch: false },
  );
  await answeredWithin(Promise.all([polled, lists]), READING_MS).catch(() => {});
}

/** Components hear of what was read a moment later. */
export function screenShown() {
  return new Promise<void>((shown) => notifyManager.schedule(shown));
}

/** An order on its way. */
export interface Call {
  order: string;
  /** As the screen gave them. */
  args: object;
  /** As they were sent, with the id by which the backend knows them again. */
  sent: object;
  /** What is done has worked, though the screen may be yet to show it. */
  stage: 'sent' | 'done' | 'over';
  outcome: Promise<unknown>;
  age: () => number;
}

/** JSON says nothing of bytes, so they must be the very same. */
export function sameFields(one: object, other: object) {
  const bytes = (fields: object) =>
    Object.values(fields).find((value) => value instanceof ArrayBuffer || value instanceof Blob);
  return JSON.stringify(one) === JSON.stringify(other) && bytes(one) === bytes(other);
}

/** Given again after an uncertain outcome, an order must not be carried out twice. */
export function callOf<Args extends object>(
  order: Order<Args, unknown>,
  args: Args,
  last?: Call,
): Call {
  const again = last?.order === order.name && sameFields(last.args, args) ? last : null;
  if (again && again.stage !== 'over') return again;
  const id = order.id && { [order.id.name]: `${order.id.start}${crypto.randomUUID()}` };
  const sent = again?.sent ?? { ...id, ...args };

  async function carryOut() {
    try {
      const answer = await deliver(order, sent as Args);
      call.stage = 'done';
      await screenRead();
      return answer;
    } finally {
      call.stage = 'over';
    }
  }
  const call: Call = {
    order: order.name,
    args,
    sent,
    stage: 'sent',
    outcome: carryOut(),
    age: aging(),
  };
  return call;
}
