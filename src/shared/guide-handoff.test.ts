import { expect, test } from 'vitest';
import { guideDesktopLink, guideHandoff } from './guide-handoff';

const LINK = 'brevane-desktop://follow?kind=daevanion&region=kr&code=Ab_-9';

test('a whole link gives the guide', () => {
  expect(guideHandoff(LINK)).toEqual({ kind: 'daevanion', region: 'kr', code: 'Ab_-9' });
  expect(guideHandoff(`${LINK}&sourceBuildId=b-1&sourceVersion=12`)).toMatchObject({
    sourceBuildId: 'b-1',
    sourceVersion: 12,
  });
  expect(guideHandoff(LINK.replace('brevane-desktop', 'BREVANE-DESKTOP'))).not.toBeNull();
  expect(guideHandoff(LINK.replace('Ab_-9', 'x'.repeat(8192)))).not.toBeNull();
});

test.each([
  ['no slashes', LINK.replace('//', '')],
  ['another host', LINK.replace('follow', 'FOLLOW')],
  ['a port', LINK.replace('follow', 'follow:80')],
  ['a user', LINK.replace('follow', 'me@follow')],
  ['a path', LINK.replace('follow', 'follow/on')],
  ['a fragment', `${LINK}#x`],
  ['a repeated code', `${LINK}&code=b`],
  ['an unknown parameter', `${LINK}&next=b`],
  ['an unknown region', LINK.replace('kr', 'eu')],
  ['a code with a blank', LINK.replace('Ab', 'A%20b')],
  ['a code with a line break at its end', `${LINK}%0A`],
  ['a version without its build', `${LINK}&sourceVersion=1`],
  ['a version with a leading zero', `${LINK}&sourceBuildId=b&sourceVersion=01`],
  ['a link that is too long', LINK.replace('Ab_-9', 'x'.repeat(8400))],
  ['no text', 7],
])('refuses %s', (_, link) => {
  expect(guideHandoff(link)).toBeNull();
});

test('a cut link is still recognised as one of ours', () => {
  expect(guideDesktopLink('Brevane-Desktop://follow?kind=dae')).toBe(true);
  expect(guideDesktopLink('https://follow')).toBe(false);
});
