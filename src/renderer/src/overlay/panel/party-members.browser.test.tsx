import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay.css';
import type { ActivityPartyMember } from '../../backend/functions/activities';
import { MemberRow } from './party-members';

const TAMSIN: ActivityPartyMember = {
  characterId: 'c1',
  characterName: 'Tamsin',
  avatarUrl: null,
  isActiveCharacter: false,
  isLeader: false,
  role: 'tank',
  roleLabel: null,
  roleColor: null,
  selectedClass: null,
  selectedBuild: null,
};

test('a member’s colour loads nothing, and pictures that can’t be had leave their texts', async () => {
  const picture = `${location.origin}/nowhere.png`;
  const roleColor = `red, red) image-set(url("${picture}") 1x, linear-gradient(red`;
  const selectedClass = { name: 'Templar', icon: picture };
  await render(<MemberRow member={{ ...TAMSIN, roleColor, avatarUrl: picture, selectedClass }} />);
  const row = page.getByText('Tamsin').element().closest('li')!;
  await expect.poll(() => row.querySelector('[data-initials]')).not.toBeNull();
  await expect.poll(() => row.textContent).toContain('Templar');
  expect(getComputedStyle(row).backgroundImage).toBe('none');
});
