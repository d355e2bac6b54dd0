import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { HotkeyRecorder } from './hotkey-recorder';

const bridge = { platform: 'win32', setHotkeyRecording: vi.fn() };
const onChange = vi.fn();
const control = page.getByRole('button', { name: /hotkey/ });
const idle = page.getByRole('button', { name: /Click to change/ });
const hint = page.getByText('Hold Ctrl, Alt, or Shift with it');

beforeEach(() => {
  bridge.setHotkeyRecording.mockClear();
  onChange.mockClear();
});

const recorder = <HotkeyRecorder value="Control+Shift+G" onChange={onChange} bridge={bridge} />;

test.each([
  ['{Control>}{Shift>}g{/Shift}{/Control}', 'Control+Shift+G'],
  ['{F5}', 'F5'],
  [
    '{Meta>}{Shift>}{Alt>}{Control>}k{/Control}{/Alt}{/Shift}{/Meta}',
    'Control+Alt+Shift+Command+K',
  ],
  ['{Control>} {/Control}', 'Control+Space'],
])('%s is recorded as %s', async (keys, hotkey) => {
  await render(recorder);
  await control.click();
  await userEvent.keyboard(keys);
  expect(onChange.mock.calls).toEqual([[hotkey]]);
  await expect.element(idle).toBeVisible();
  expect(bridge.setHotkeyRecording.mock.calls).toEqual([[true], [false]]);
});

test('a key that can be no hotkey is explained, and the recording goes on', async () => {
  await render(recorder);
  await control.click();
  await userEvent.keyboard('{Control}{Shift}');
  expect(hint.elements()).toEqual([]);
  await userEvent.keyboard('g');
  await expect.element(hint).toBeVisible();
  await userEvent.keyboard('{Tab}');
  await expect.element(control).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(idle).toBeVisible();
  expect(onChange).not.toHaveBeenCalled();
  await control.click();
  expect(hint.elements()).toEqual([]);
});

test('only the recorder that records gives the hotkeys back', async () => {
  const two = (second: boolean) => (
    <>
      <HotkeyRecorder value="F5" label="First" onChange={onChange} bridge={bridge} />
      {second && <HotkeyRecorder value="F6" label="Second" onChange={onChange} bridge={bridge} />}
    </>
  );
  const view = await render(two(true));
  await page.getByRole('button', { name: 'First hotkey: F5' }).click();
  await view.rerender(two(false));
  expect(bridge.setHotkeyRecording.mock.calls).toEqual([[true]]);
  await view.unmount();
  expect(bridge.setHotkeyRecording.mock.calls).toEqual([[true], [false]]);
});

test.each([
  ['F5', undefined, 'Reset', 'Control+Shift+G'],
  [null, undefined, 'Reset', 'Control+Shift+G'],
  ['F5', null, 'Clear', null],
  ['F5', 'F9', 'Reset', 'F9'],
] as const)('%s with the default %s offers "%s"', async (value, defaultValue, name, expected) => {
  await render(
    <HotkeyRecorder
      value={value}
      defaultValue={defaultValue}
      onChange={onChange}
      bridge={bridge}
    />,
  );
  await page.getByRole('button', { name }).click();
  expect(onChange.mock.calls).toEqual([[expected]]);
  expect(bridge.setHotkeyRecording).not.toHaveBeenCalled();
});
