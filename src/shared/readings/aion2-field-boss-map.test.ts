import { expect, test } from 'vitest';
import { fieldBossMapReading, ownFieldBossMapWith } from './aion2-field-boss-map';

const entry = { worldMapId: 101003, up: false, timeMs: 9000 };
const other = { worldMapId: 101001, up: true, timeMs: 8000 };
const reading = (bosses: object[], seenAt = 5.9, serverId = 1301) =>
  fieldBossMapReading({ serverId, seenAt, bosses });

test('bosses that are unknown or have no time are passed over', () => {
  const unknown = { ...entry, worldMapId: 5 };
  expect(reading([unknown, { ...other, timeMs: 0 }, entry])).toEqual({
    serverId: 1301,
    seenAt: 5,
    bosses: [{ bossCode: 2100050, up: false, respawnAt: 9000 }],
  });
  expect(reading([unknown])).toBeNull();
  expect(reading([entry, { ...other, up: undefined }])).toBeNull();
  expect(reading([entry], 0.5)).toBeNull();
});

test('the own map keeps what was seen last on one server in one session', () => {
  const first = ownFieldBossMapWith(null, reading([entry], 100)!, 'a');
  const older = ownFieldBossMapWith(first, reading([{ ...entry, up: true }, other], 99)!, 'a');
  expect(older.bosses.map(({ up, seenAt }) => [up, seenAt])).toEqual([
    [false, 100],
    [true, 99],
  ]);
  const equal = ownFieldBossMapWith(older, reading([{ ...entry, up: true }], 100)!, 'a');
  expect(equal.bosses[0]?.up).toBe(true);
  expect(ownFieldBossMapWith(older, reading([other], 200)!, 'b').bosses).toHaveLength(1);

  // The clock has been set back since the first reading.
  const ahead = ownFieldBossMapWith(null, reading([entry], Date.now() + 3_000_000)!, 'a');
  const later = ownFieldBossMapWith(ahead, reading([{ ...entry, up: true }], Date.now())!, 'a');
  expect(later.bosses[0]?.up).toBe(true);
  expect(ownFieldBossMapWith(older, reading([other], 200, 9)!, 'a').bosses).toHaveLength(1);
});
