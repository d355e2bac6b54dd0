import { useEffect } from 'react';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { sharedAddon } from './shared-addon';
import { useWorkspaceAddon } from './use-workspace-addon';

type AddonCompanionProps = Parameters<typeof useWorkspaceAddon>[0];

/** Does the addon's work for as long as the workspace is open, and shares what it knows. */
export function AddonCompanion(props: AddonCompanionProps) {
  const addon = useWorkspaceAddon(props);
  useEffect(() => sharedAddon.set(addon));
  useMountEffect(() => () => sharedAddon.set(null));
  return null;
}
