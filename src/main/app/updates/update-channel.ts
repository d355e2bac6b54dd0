import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { writeFileAtomically } from '@/main/system/write-file-atomically';
import { type UpdateChannel, validUpdateChannel } from '@/shared/app-update';

const path = () => join(app.getPath('userData'), 'update-channel.json');

/** Linux has only had betas so far: whoever runs one expects the next one. */
function unchosen(): UpdateChannel {
  return process.platform === 'linux' && app.getVersion().includes('-beta.') ? 'beta' : 'stable';
}

export function updateChannel(): UpdateChannel {
  try {
    return validUpdateChannel(JSON.parse(readFileSync(path(), 'utf8'))?.channel) ?? unchosen();
  } catch {
    return unchosen();
  }
}

export function chooseUpdateChannel(channel: UpdateChannel): void {
  writeFileAtomically(path(), JSON.stringify({ channel }));
}
