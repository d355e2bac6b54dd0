import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import '../ui/ui.css';
import { MemberAvatar } from './member-avatar';

const PICTURE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
const mage = { label: 'Mage', icon: PICTURE, color: 'rgb(1, 2, 3)', specializations: [] };

test('a picture that fails gives way to the class, and without one to the initials', async () => {
  const view = await render(<MemberAvatar name="Wren" imageUrl={PICTURE} gameClass={mage} />);
  const pictures = () => view.container.querySelectorAll('img');
  expect(pictures()).toHaveLength(2);

  await view.rerender(<MemberAvatar name="Wren" imageUrl="data:," gameClass={mage} />);
  await expect.poll(() => pictures().length).toBe(1);
  expect(pictures()[0]?.src).toBe(PICTURE);

  await view.rerender(
    <MemberAvatar name="Wren" imageUrl={null} gameClass={{ ...mage, icon: 'data:,' }} />,
  );
  await expect.poll(() => view.container.querySelector('[data-initials="WR"]')).not.toBeNull();
});
