import type { UpdateChannel } from '@/shared/app-update';
import { useDeviceSetting } from './use-device-setting';

/** Whether this computer gets the unstable releases; `enabled` has no value until that is known. */
export function useNightlyAccess() {
  const { value, refused, choose } = useDeviceSetting<UpdateChannel>({
    name: 'update-channel',
    read: () => window.bvVantor.getUpdateChannel(),
    write: (channel) => window.bvVantor.setUpdateChannel(channel),
  });
  return {
    enabled: value && value === 'beta',
    refused,
    choose: (enabled: boolean) => choose(enabled ? 'beta' : 'stable'),
  };
}
