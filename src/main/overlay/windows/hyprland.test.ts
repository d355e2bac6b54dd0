/*
 * Tests the placing of windows under Hyprland against a fake compositor: a server on a real socket
 * in a temporary folder, found through the same environment variables. It answers questions about
 * windows and the pointer from an object the tests can change, and records every other command.
 * The anchor works in the background, so tests wait for commands or for a number of pointer
 * questions before they compare.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { compositorPlacesWindows } from './compositor';
import { hyprlandAnchor, hyprlandSocket, hyprlandWindow } from './hyprland';

/**
 * The mock's factory is hoisted above ordinary declarations, so the value it reads has to be
 * hoisted with it.
 */
const backend = vi.hoisted(() => ({ chosen: '' }));
vi.mock('electron', () => ({
  app: { commandLine: { getSwitchValue: () => backend.chosen } },
}));

afterEach(() => vi.unstubAllEnvs());

const TITLE = 'Brevane widget: meter';

/** A compositor with two windows of the same title, of which the second is ours. */
async function startHyprland() {
  const folder = mkdtempSync(join(tmpdir(), 'hypr-'));
  mkdirSync(join(folder, 'hypr/Ab_1-2'), { recursive: true });
  vi.stubEnv('XDG_RUNTIME_DIR', folder);
  vi.stubEnv('HYPRLAND_INSTANCE_SIGNATURE', 'Ab_1-2');

  // Position and size agree with the pointer below: a grab at 5, 6 inside a window at 10, 20 puts
  // the pointer at 15, 26.
  const ours = { pid: process.pid, title: TITLE, address: '0xb2', at: [10, 20], size: [300, 200] };
  const desktop = {
    silent: false,
    pointer: { x: 15, y: 26 },
    clients: [{ ...ours, pid: 1, address: '0xa1' }, ours] as unknown[],
    commands: [] as string[],
    asked: 0,
  };
  // The client closes its side to mark the end of a command, and the answer is written only after
  // that. Without half-open sockets, Node would close this side as well.
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let command = '';
    socket.setEncoding('utf8');
    socket.on('error', () => {});
    socket.on('data', (text) => {
      command += text;
    });
    socket.on('end', () => {
      if (desktop.silent) return;
      if (command === 'j/clients') socket.end(JSON.stringify(desktop.clients));
      else if (command === 'j/cursorpos') {
        desktop.asked += 1;
        socket.end(JSON.stringify(desktop.pointer));
      } else {
        desktop.commands.push(command);
        const size = /resize\(\{ x = (\d+), y = (\d+)/.exec(command);
        // The list of clients holds this same object, so later questions see the new size.
        if (size) ours.size = [Number(size[1]), Number(size[2])];
        socket.end('ok');
      }
    });
  });
  const path = hyprlandSocket();
  await new Promise<void>((resolve) => server.listen(path ?? '', resolve));
  onTestFinished(() => {
    server.close();
    rmSync(folder, { recursive: true, force: true });
  });
  const anchor = hyprlandAnchor(TITLE);
  if (!path || !anchor) throw new Error('The socket was not found.');
  return { desktop, path, anchor };
}

test.skipIf(process.platform !== 'linux')('the session tells who places the windows', () => {
  backend.chosen = 'x11';
  expect(compositorPlacesWindows()).toBe(false);
  backend.chosen = 'wayland';
  expect(compositorPlacesWindows()).toBe(true);
});

test('a signature that could lead elsewhere is no socket', () => {
  vi.stubEnv('XDG_RUNTIME_DIR', '/run/user/1000');
  // A step up to another folder, a space and an empty name: each must be refused before a path is
  // made of it.
  for (const signature of ['../other', 'a b', '']) {
    vi.stubEnv('HYPRLAND_INSTANCE_SIGNATURE', signature);
    expect(hyprlandAnchor(TITLE)).toBeNull();
  }
});

test('only a window of this process with a whole record is taken', async () => {
  const { desktop, path } = await startHyprland();
  expect(await hyprlandWindow(path, TITLE)).toEqual({
    address: '0xb2',
    x: 10,
    y: 20,
    width: 300,
    height: 200,
  });
  expect(await hyprlandWindow(path, 'Brevane widget: hps')).toBeNull();
  // Neither record may be taken: one is no object, and the address of the other holds a quote that
  // would end the quoted string in a command.
  desktop.clients = [
    null,
    { pid: process.pid, title: TITLE, address: '0xb2" })', at: [0, 0], size: [1, 1] },
  ];
  expect(await hyprlandWindow(path, TITLE)).toBeNull();
});

test('sizes that come during a resize are folded into the last one', async () => {
  const { desktop, anchor } = await startHyprland();
  anchor.resize({ width: 300, height: 200 });
  // These arrive while the first resize is still being handled, so 310 and 320 are never sent. The
  // one command carries 330, and a move back to 10, 20 that keeps the window in its place.
  for (const width of [310, 320, 330]) anchor.resize({ width, height: 200 });
  await vi.waitFor(() => expect(desktop.commands).toHaveLength(1));
  expect(desktop.commands).toEqual([
    '[[BATCH]]dispatch hl.dsp.window.resize({ x = 330, y = 200, window = "address:0xb2" }) ; ' +
      'dispatch hl.dsp.window.move({ x = 10, y = 20, window = "address:0xb2" })',
  ]);
  // The first run is over, so this size starts a new one.
  anchor.resize({ width: 400, height: 250 });
  await vi.waitFor(() => expect(desktop.commands).toHaveLength(2));
});

test('a drag follows the pointer until another one starts or it ends', async () => {
  const { desktop, anchor } = await startHyprland();
  const move = (place: string) =>
    `dispatch hl.dsp.window.move({ ${place}, window = "address:0xb2" })`;
  anchor.startDrag({ x: 5, y: 6 });
  // Several questions have been answered by now, but the window is already where the pointer wants
  // it, so no command may follow.
  await vi.waitFor(() => expect(desktop.asked).toBeGreaterThan(2));
  expect(desktop.commands).toEqual([]);
  // Less the grab at 5, 6, this gives 110.4 and 120, and the position is rounded to 110.
  desktop.pointer = { x: 115.4, y: 126 };
  await vi.waitFor(() => expect(desktop.commands).toEqual([move('x = 110, y = 120')]));

  anchor.stopDrag();
  desktop.pointer = { x: 500, y: 500 };
  anchor.startDrag({ x: 1, y: 1 });
  const { asked } = desktop;
  await vi.waitFor(() => expect(desktop.asked).toBeGreaterThan(asked + 3));
  // The new grab gives 500 - 1 = 499. A drag left over from before would have sent 495 and 494,
  // and repeated questions about a resting pointer add no further move.
  expect(desktop.commands.slice(1)).toEqual([move('x = 499, y = 499')]);
  anchor.stopDrag();
});

test('a compositor that keeps silent ends the attempt, not the next one', async () => {
  const { desktop, anchor } = await startHyprland();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The socket stays open without an answer, so only the client's own time limit can end the
  // attempt.
  desktop.silent = true;
  anchor.resize({ width: 1, height: 1 });
  await vi.waitFor(() => expect(warn.mock.calls.join()).toContain('did not answer'), 3000);
  desktop.silent = false;
  // A new attempt must get through, which shows that the failed one doesn't block the anchor.
  anchor.resize({ width: 310, height: 210 });
  await vi.waitFor(() => expect(desktop.commands).toHaveLength(1));
});
