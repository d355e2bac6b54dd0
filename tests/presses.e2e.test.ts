import { createRandom } from 'stand-ins/backend/world/random';
import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { randomRuns } from './support/random-runs';
import { type PageReading, readPage } from './support/read-page';
import { openWorld, signIn, startApp } from './support/start-app';

const PRESSES = 100;
const TEXTS = ['-5', '99999999999', 'Mira', '<b>"%\\'];
const KEYS = ['ArrowDown', 'End', 'Enter', 'Escape', 'Tab'];

/** The backend's client also logs what is only refused, and without a connection much fails. */
const FAILURES =
  /^\[[\w:]+:error\] (?!\[CONVEX).*|.*(Type|Range|Reference)Error: (?!fetch failed).*/gm;

test.each(randomRuns('presses', 1))(
  '%s: whatever is pressed, nothing fails, loads for ever or shows nonsense',
  async (run, random, at) => {
    const who = ['Mira', 'Tamsin', 'Robin', 'Vesna'][at % 4]!;
    const game = ['Aion 2', 'World of Warcraft', 'VUD ODO'][at % 3]!;
    const local = await openWorld();
    const app = await startApp(local, { env: { BV_OVERLAY_FAKE_GAME: game } });
    const main = await app.mainWindow();
    await signIn(app, main, who);
    await main.waitFor(`document.querySelector('nav') !== null`);
    const steps = [`${who}, playing ${game}`];

    /** All windows on the screen, once there is something to press and nothing loads. */
    async function look() {
      const shown = (await app.shell.pages()).filter(
        (page) => page.kind === 'window' && page.visible,
      );
      const pages = await Promise.all(
        shown.map(async ({ id }) => {
          const page = await app.shell.page((other) => other.id === id);
          return { page, ...(await page.evaluate<PageReading>(`(${readPage})()`)) };
        }),
      );
      const isReady = pages.some(({ controls }) => controls.length > 0);
      return isReady && !pages.some(({ loading }) => loading) ? pages : null;
    }

    const pressed = new Map<string, number>();
    /** What was pressed least comes first. Among equals chance decides, whatever else there is. */
    const turn = ({ name }: { name: string }) =>
      (pressed.get(name) ?? 0) + createRandom(`${run} ${steps.length} ${name}`).next();

    while (steps.length <= PRESSES) {
      if (steps.length === PRESSES * 0.6) local.world.setOnline(false);
      if (steps.length === PRESSES * 0.7) local.world.setOnline(true);
      const pages = await waitFor(look, { what: `${steps.join('\n')}\nto load` });
      const nonsense = pages.flatMap((page) => page.nonsense);
      expect([...nonsense, ...(app.output().match(FAILURES) ?? [])], steps.join('\n')).toEqual([]);

      const choices = pages.flatMap(({ page, controls }) =>
        controls.map((control) => ({ page, ...control })),
      );
      const signedOut = choices.find(({ name }) => name.endsWith('Continue with Discord'));
      if (signedOut) {
        local.world.setOnline(true);
        await signIn(app, signedOut.page, who);
        continue;
      }
      const { page, id, name, takesText } = choices.toSorted(
        (one, other) => turn(one) - turn(other),
      )[0]!;
      steps.push(name);
      pressed.set(name, (pressed.get(name) ?? 0) + 1);
      const patience = { timeout: 500 };
      try {
        await page.click({ selector: `[data-control="${id}"]` }, patience);
        if (takesText) await page.type(random.pick(TEXTS));
        await page.press(random.pick(KEYS));
      } catch {
        // It has gone meanwhile, or its window doesn't take the keyboard.
      }
    }
  },
  // Each of them may take a busy machine a second.
  PRESSES * 2000,
);
