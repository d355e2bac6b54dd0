import { expect, test, vi } from 'vitest';
import { EMPTY_PVP_STATUS, type PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { pvpSessionStore } from './use-pvp-session';

const status = (id: string) => ({ ...EMPTY_PVP_STATUS, current: { id } }) as PvpStatus;

function openStore() {
  const answers: { resolve: (status: PvpStatus) => void; reject: (cause: Error) => void }[] = [];
  let push: ((status: PvpStatus) => void) | undefined;
  const bvOverlay = {
    getAion2Pvp: () =>
      new Promise<PvpStatus>((resolve, reject) => answers.push({ resolve, reject })),
    onAion2Pvp(listener: typeof push) {
      push = listener;
      return () => {
        push = undefined;
      };
    },
  };
  vi.stubGlobal('window', { bvOverlay });
  const store = pvpSessionStore();
  const shown = () => store.current().status?.current?.id ?? null;
  return {
    ...store,
    answers,
    shown,
    push: (id: string) => push?.(status(id)),
    followed: () => push,
  };
}

test('what comes later counts, whatever was asked before', async () => {
  const { answers, push, shown, subscribe, refresh, current } = openStore();
  subscribe(() => {});
  push('pushed');
  answers[0]!.reject(new Error('late'));
  await Promise.resolve();
  expect([shown(), current().error]).toEqual(['pushed', false]);

  const both = [refresh(), refresh()];
  answers[2]!.resolve(status('second'));
  answers[1]!.resolve(status('first'));
  await Promise.all(both);
  expect(shown()).toBe('second');
  const failing = refresh();
  answers[3]!.reject(new Error('refused'));
  await failing;
  expect(current()).toEqual({ status: null, error: true });
  push('again');
  expect(current().error).toBe(false);
});

test('nobody is asked for what nobody reads', async () => {
  const { answers, shown, subscribe, followed } = openStore();
  const stops = [subscribe(() => {}), subscribe(() => {})];
  expect(answers).toHaveLength(1);
  for (const stop of stops) stop();
  expect(followed()).toBeUndefined();
  answers[0]!.resolve(status('late'));
  await Promise.resolve();
  expect(shown()).toBeNull();
  subscribe(() => {});
  expect(answers).toHaveLength(2);
});
