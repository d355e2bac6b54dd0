import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AlertSound, createAlertPlayer } from './alert-sound';

const RATE = 48_000;

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }));
afterEach(() => void vi.useRealTimers());

/** A player whose sounds can be read instead of heard. */
function recorder() {
  const context = new OfflineAudioContext(1, 2 * RATE, RATE);
  const resume = vi.spyOn(context, 'resume').mockRejectedValue(new Error('no device'));
  const suspend = vi.spyOn(context, 'suspend').mockRejectedValue(new Error('no device'));
  const create = vi.fn(() => context as unknown as AudioContext);
  const play = createAlertPlayer(create);
  async function samples() {
    const buffer = await context.startRendering();
    return buffer.getChannelData(0);
  }
  return { play, create, resume, suspend, samples };
}

function loudness(samples: Float32Array, from: number, to: number) {
  return samples
    .slice(from * RATE, to * RATE)
    .reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
}

/** By its crossings of zero. */
function pitch(samples: Float32Array, from: number, to: number) {
  const part = samples.slice(from * RATE, to * RATE);
  const crossings = part.filter((sample, index) => sample > 0 && part[index - 1]! <= 0);
  return crossings.length / (to - from);
}

async function recorded(sound: AlertSound, volume: number) {
  const { play, samples } = recorder();
  play(sound, volume);
  return samples();
}

test('the chime begins with its lower tone and fades away', async () => {
  const chime = await recorded('chime', 100);
  expect(loudness(chime, 0, 0.01)).toBe(0);
  expect(pitch(chime, 0.02, 0.09)).toBeCloseTo(1318.5, -2);
  expect(loudness(chime, 0.01, 0.09)).toBeCloseTo(0.7 * 0.35, 1);
  expect(loudness(chime, 0.1, 0.12)).toBeGreaterThan(loudness(chime, 0.07, 0.09));
  expect(loudness(chime, 0.8, 2)).toBe(0);
});

test('the pop slides down', async () => {
  const pop = await recorded('pop', 100);
  expect(pitch(pop, 0.01, 0.04)).toBeGreaterThan(600);
  expect(pitch(pop, 0.11, 0.15)).toBeLessThan(450);
});

test('volume counts by its square, up to 100', async () => {
  const [half, full, over] = await Promise.all(
    [50, 100, 150].map(async (volume) => loudness(await recorded('ping', volume), 0, 1)),
  );
  expect(full! / half!).toBeCloseTo(4, 3);
  expect(over).toBe(full);
});

test('sounds that come too soon are dropped, and silent ones count for nothing', () => {
  const { play, resume, create } = recorder();
  play('off', 100);
  play('bell', 0);
  expect(create).not.toHaveBeenCalled();
  play('bell', 60);
  vi.advanceTimersByTime(300);
  play('pop', 60);
  expect(resume).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(50);
  play('pop', 60);
  expect(resume).toHaveBeenCalledTimes(2);
  expect(create).toHaveBeenCalledOnce();
});

test('rests three seconds after the last sound', () => {
  const { play, suspend } = recorder();
  play('pop', 60);
  vi.advanceTimersByTime(2000);
  play('pop', 60);
  vi.advanceTimersByTime(2999);
  expect(suspend).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(suspend).toHaveBeenCalledOnce();
});
