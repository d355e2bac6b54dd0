import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { VantorChangelog } from './changelog';
import { vantorReleases } from './releases';

const releases = vantorReleases(`
### New in 3.0.0-beta.1 (nightly) · 2026-03-04
- Try \`/ready\` now.
### New in 2.0.0
- One.
- Two.
${Array.from({ length: 30 }, (_, index) => `### New in 1.${30 - index}.0\n- Change ${30 - index}.`).join('\n')}
`);

const entry = (version: string) =>
  page.getByRole('button', { name: new RegExp(`^${version.replaceAll('.', '\\.')}`) });

test('shows the installed release first and leads to every other', async () => {
  await render(<VantorChangelog releases={releases} installedVersion="2.0.0" update={null} />);
  await expect.element(page.getByText('Installed: Brevane 2.0.0')).toBeVisible();
  await expect.element(page.getByText('Installed', { exact: true })).toBeVisible();

  // The newest of the others is open from the start.
  await expect.element(entry('3.0.0-beta.1')).toHaveAttribute('aria-expanded', 'true');
  await expect.element(page.getByText('/ready')).toHaveRole('code');
  await expect.element(entry('1.30.0')).toHaveTextContent('1 change');

  await page.getByRole('combobox', { name: 'Go to release' }).selectOptions('1.2.0');
  await page.getByRole('button', { name: 'Show' }).click();
  const heading = page.getByRole('heading', { name: '1.2.0', exact: true });
  await expect.element(heading).toHaveFocus();
  await expect.element(heading).toBeInViewport();

  await entry('1.2.0').click();
  await expect.element(heading).not.toBeInTheDocument();
});

test('says what it cannot match', async () => {
  const { rerender } = await render(
    <VantorChangelog releases={releases.slice(0, 2)} installedVersion="9.9.9" update={null} />,
  );
  await expect
    .element(page.getByText('No release notes are bundled for this build.'))
    .toBeVisible();
  await expect.element(page.getByText('Latest bundled release')).toBeVisible();
  await expect.element(page.getByRole('combobox')).not.toBeInTheDocument();

  await rerender(<VantorChangelog releases={[]} installedVersion={null} update={null} />);
  await expect.element(page.getByText('Installed version unavailable.')).toBeVisible();
  await expect.element(page.getByText('No release notes came with this build.')).toBeVisible();
});

test('tells of an update that is on its way', async () => {
  const view = { releases, installedVersion: '2.0.0' };
  const { rerender } = await render(
    <VantorChangelog
      {...view}
      update={{ status: 'downloading', version: '3.0.0-beta.1', percent: 130 }}
    />,
  );
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '100');
  await expect
    .element(page.getByText('Bundled notes for 3.0.0-beta.1 are listed below.'))
    .toBeVisible();

  await rerender(
    <VantorChangelog {...view} inCombat update={{ status: 'ready', version: '4.0.0' }} />,
  );
  await expect
    .element(page.getByText('Ready to install. Restart is available after this fight.'))
    .toBeVisible();
  await expect
    .element(page.getByText("Release notes for 4.0.0 aren't included in this build."))
    .toBeVisible();
});
