import { clipboard } from 'electron';
import type { Account } from '@/main/account/account-session';
import type { Channels } from '@/main/system/handle';
import { MAX_CODE_LENGTH } from '@/shared/addon/addon-intents';
import { tradeCode } from './trade-code-watcher';

const MAX_PROPOSAL_LENGTH = 512;

/** Pages see of the clipboard only what the addon put there for them. */
export function registerClipboardChannels({ handle }: Channels, account: Account): void {
  function requireSignIn(refusal: string) {
    if (account.meterUser() === null) throw new Error(refusal);
  }

  handle('market:read-clipboard', async () => {
    requireSignIn('Sign in before importing an item.');
    const text = await clipboard.readText();
    return text.length <= MAX_CODE_LENGTH && tradeCode(text) ? text : '';
  });
  handle('loot:read-clipboard', async () => {
    requireSignIn('Sign in before importing a roll result.');
    const line = (await clipboard.readText()).trim();
    return line.length <= MAX_PROPOSAL_LENGTH && line.startsWith('BVLP1;') ? line : '';
  });
  handle('market:copy-whisper', (_event, line) => clipboard.writeText(line));
}
