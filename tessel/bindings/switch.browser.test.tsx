import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Switch, type SwitchProps, SwitchThumb } from './switch';

function Toggle(props: SwitchProps) {
  return (
    <Switch aria-label="Alerts" style={{ width: 30, height: 16 }} {...props}>
      <SwitchThumb />
    </Switch>
  );
}

const toggle = page.getByRole('switch');
const input = () => document.querySelector<HTMLInputElement>('[data-slot=switch-input]')!;

test('a press flips the switch, its form input, and tells everyone', async () => {
  const heard: string[] = [];
  const onCheckedChange = vi.fn();
  const { container } = await render(
    <form>
      <Toggle onCheckedChange={onCheckedChange} name="alerts" />
    </form>,
  );
  for (const type of ['input', 'change']) {
    container.addEventListener(type, () => heard.push(`${type} ${input().checked}`));
  }
  await userEvent.click(toggle);
  await expect.element(toggle).toBeChecked();
  await expect.element(toggle).toHaveAttribute('data-checked');
  expect(onCheckedChange.mock.calls).toMatchObject([[true, { reason: 'press', source: 'mouse' }]]);
  expect(heard).toEqual(['input true', 'change true']);
  expect([...new FormData(document.querySelector('form')!)]).toEqual([['alerts', 'on']]);
  expect(document.querySelector('[data-slot=switch-thumb][data-checked]')).not.toBeNull();
});

test('a controlled switch obeys its owner', async () => {
  await render(<Toggle checked={false} />);
  await userEvent.click(toggle);
  await expect.element(toggle).not.toBeChecked();
  expect(input().checked).toBe(false);
});

test('a new default only counts for the next reset', async () => {
  const form = (defaultChecked: boolean) => (
    <form>
      <Toggle defaultChecked={defaultChecked} />
      <button type="reset">Reset</button>
    </form>
  );
  const { rerender } = await render(form(false));
  await userEvent.click(toggle);
  await userEvent.click(page.getByText('Reset'));
  await expect.element(toggle).not.toBeChecked();
  await rerender(form(true));
  await expect.element(toggle).not.toBeChecked();
  expect(input().checked).toBe(false);
  await userEvent.click(page.getByText('Reset'));
  await expect.element(toggle).toBeChecked();
});

test.each([
  ['a button', undefined],
  ['a span', <span key="span" />],
])('the keys of %s', async (_kind, element) => {
  const onSubmit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  await render(
    <form onSubmit={onSubmit}>
      <input onKeyDown={() => (toggle.element() as HTMLElement).focus()} />
      <Toggle render={element} />
    </form>,
  );
  await userEvent.tab();
  await userEvent.keyboard(' ');
  await expect.element(toggle).toHaveFocus();
  await expect.element(toggle).not.toBeChecked();
  await userEvent.keyboard(' ');
  await expect.element(toggle).toBeChecked();
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalledOnce();
  await expect.element(toggle).toBeChecked();
});

/** A switch in a fieldset that can be locked. */
function LockableForm() {
  const [disabled, setDisabled] = useState(false);
  return (
    <form>
      <button type="button" onClick={() => setDisabled(!disabled)}>
        Lock
      </button>
      <button type="reset">Reset</button>
      <fieldset disabled={disabled}>
        <Toggle defaultChecked />
      </fieldset>
    </form>
  );
}

test('a fieldset disables the switch, and a reset brings it back', async () => {
  await render(<LockableForm />);
  await userEvent.click(toggle);
  await expect.element(toggle).not.toBeChecked();
  await userEvent.click(page.getByText('Reset'));
  await expect.element(toggle).toBeChecked();
  expect(input().checked).toBe(true);
  await userEvent.click(page.getByText('Lock'));
  await expect.element(toggle).toHaveAttribute('data-disabled');
  expect(toggle.element().hasAttribute('tabindex')).toBe(false);
  expect(toggle.element().hasAttribute('disabled')).toBe(false);
  await userEvent.click(page.getByText('Lock'));
  await expect.element(toggle).not.toHaveAttribute('data-disabled');
});

test('a label presses the switch once', async () => {
  await render(
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is the control
    <label>
      Name <Toggle aria-label={undefined} />
    </label>,
  );
  await userEvent.click(page.getByText('Name'));
  await expect.element(page.getByRole('switch', { name: 'Name' })).toBeChecked();
});
