import { expect, test } from 'vitest';
import { version } from '../../../../package.json';
import { RELEASES, vantorRelease, vantorReleases } from './releases';

test('reads releases with their notes, changes and groups', () => {
  const text = [
    'An introduction.',
    '- that belongs to no release',
    '### New in 2.0.0-beta.3+build.7 (nightly access) · 2026-02-01',
    '',
    'A note about all of it.',
    '  - An indented change.  ',
    '-',
    '-   ',
    '-not a change',
    '#### Meter',
    '- Faster bars.',
    '### New in 1.9',
    '- Lost with its heading.',
    '### New in 1.8.0 · 2026-01-01 (late)',
    '- Lost as well.',
    '### New in 1.7.0',
    '#### Only',
    '- One.',
    '####',
    '- After a heading without a name.',
  ].join('\r\n');
  expect(vantorReleases(text)).toEqual([
    {
      version: '2.0.0-beta.3+build.7',
      audience: 'nightly access',
      date: '2026-02-01',
      notes: ['A note about all of it.', '-not a change'],
      changes: ['An indented change.', 'Faster bars.'],
      groups: [
        { heading: null, changes: ['An indented change.'] },
        { heading: 'Meter', changes: ['Faster bars.'] },
      ],
    },
    {
      version: '1.7.0',
      audience: null,
      notes: [],
      changes: ['One.'],
      groups: [{ heading: 'Only', changes: ['One.'] }],
    },
  ]);
});

test('a version is found exactly, and first come first served', () => {
  const releases = vantorReleases(
    '### New in 1.0.0\n- New.\n### New in 1.0.0\n- Old.\n### New in 1.0.0-rc.1',
  );
  expect(vantorRelease(releases, '1.0.0')?.changes).toEqual(['New.']);
  expect(vantorRelease(releases, '1.0')).toBeNull();
  expect(vantorRelease(releases, null)).toBeNull();
});

test('this build has notes about itself, first of all', () => {
  expect(RELEASES[0]).toMatchObject({ version });
  expect(RELEASES[0]?.changes).not.toEqual([]);
});
