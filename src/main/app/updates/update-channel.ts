import { app } from 'electron';
import { inUserData } from '@/main/system/in-user-data';
import { keptFile } from '@/main/system/kept-file';
import { type UpdateChannel, validUpdateChannel } from '@/shared/app-update';
import { forgiving, made } from '@/shared/readers';

function channelFile() {
  return keptFile(
    inUserData('update-channel.json'),
    made(forgiving({ channel: validUpdateChannel }), ({ channel }) => channel),
    {
      failure: '[updates] could not save the update channel',
      text: (channel) => JSON.stringify({ channel }),
      replaceable: true,
    },
  );
}

/** Linux has only had betas so far: whoever runs one expects the next one. */
function unchosen(): UpdateChannel {
  return process.platform === 'linux' && app.getVersion().includes('-beta.') ? 'beta' : 'stable';
}

export function updateChannel(): UpdateChannel {
  return channelFile().current() ?? unchosen();
}

export function chooseUpdateChannel(channel: UpdateChannel): void {
  channelFile().change(() => channel);
}
