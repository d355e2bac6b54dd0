import { clipboard } from 'electron';
import { account } from '@/main/account/account-session';
import { handle } from '@/main/system/handle';
import { MAX_CODE_LENGTH, tradeCode } from './trade-code-watcher';

const MAX_PROPOSAL_LENGTH = 512;

function requireSignIn(refusal: string) {
  if (!account.session.signedIn) throw new Error(refusal);
}

/** Pages see of the clipboard only what the addon put there for them. */
export function registerClipboardChannels(): void {
  handle('market:read-clipboard', () => {
    requireSignIn('Sign in before importing an item.');
    const text = clipboard.readText();
    return text.length <= MAX_CODE_LENGTH && tradeCode(text) ? text : '';
  });
  handle('loot:read-clipboard', () => {
    requireSignIn('Sign in before importing a roll result.');
    const line = clipboard.readText().trim();
    return line.length <= MAX_PROPOSAL_LENGTH && line.startsWith('BVLP1;') ? line : '';
  });
  handle('market:copy-whisper', (_event, line) => clipboard.writeText(line));
}
