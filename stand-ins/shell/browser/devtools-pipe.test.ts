import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { connectDevTools } from './devtools-pipe';

test('whoever waits for a page that is closed hears of it', async () => {
  const { session, forget } = connectDevTools(new PassThrough(), new PassThrough());
  const pressed = session('closed').send('Input.dispatchMouseEvent');
  const other = session('open').send('Page.reload').then(String, String);
  forget('closed');
  await expect(pressed).rejects.toThrow('Input.dispatchMouseEvent: the page is closed');
  expect(await Promise.race([other, 'still waiting'])).toBe('still waiting');
});
