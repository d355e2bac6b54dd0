/*
 * Gives each guild whose admission is 'apply' a form page and a handler for its submission. The
 * guilds are read once, when the routes are built, while accounts and applications are looked up
 * at each request. The applicant is whichever account button was pressed; no session is consulted.
 */
import type { Call, Reply } from '../server/http';
import { accounts, SIGN_IN_ACCOUNTS } from '../world/accounts';
import { type Neighbour, neighbourApplications, neighbours } from '../world/neighbours';
import type { Store } from '../world/store';
import { escaped, page } from './page';
import type { Routes } from './web-app';

/** The pages on which players apply to the guilds that read applications. */
export function applicationRoutes({ store }: { store: Store }): Routes {
  function form({ name }: Neighbour): Reply {
    const choices = SIGN_IN_ACCOUNTS.map((id) => {
      // Every id in SIGN_IN_ACCOUNTS must have a row in accounts, or building the form throws.
      const account = store.table(accounts).get(id)!;
      return `<button name="account" value="${id}">Apply as ${escaped(account.name)}</button>`;
    });
    return page(
      `Apply to ${name}`,
      `<p>An officer reads every application.</p><form method="post">${choices.join(' ')}</form>`,
    );
  }

  function apply({ id: guildId, name }: Neighbour, call: Call): Reply {
    const accountId = new URLSearchParams(call.body.toString()).get('account');
    const account = store.table(accounts).get(accountId);
    if (!account) return page('Nobody applied', '<p>Go back and choose an account.</p>', 400);
    const applications = store.table(neighbourApplications);
    const application = { accountId: account.id, guildId };
    // Applying twice with the same account to the same guild leaves one row, and both times the
    // same page is shown.
    if (!applications.find(application)) applications.insert(application);
    return page(`Applied to ${name}`, '<p>You can go back to Brevane.</p>');
  }

  const open = store.table(neighbours).where({ admission: 'apply' });
  return Object.fromEntries(
    open.flatMap((guild) => [
      [`GET /g/${guild.id}/apply`, () => form(guild)],
      [`POST /g/${guild.id}/apply`, (call: Call) => apply(guild, call)],
    ]),
  );
}
