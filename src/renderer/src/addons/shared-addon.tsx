import type { ComponentType } from 'react';
import { externalValue } from '../ui/hooks/external-value';
import { useStorePart } from '../ui/hooks/use-store';
import type { WorkspaceAddon } from './use-workspace-addon';

/**
 * What is known of the game's addon. It is worked out in a component of its own, so that none of its
 * errors ends the workspace; null until that has begun.
 */
export const sharedAddon = externalValue<WorkspaceAddon | null>(null);

function useShared<Value>(read: (addon: WorkspaceAddon | null) => Value): Value {
  return useStorePart(sharedAddon, read);
}

/** What the workspace goes by. Whatever else happens to the addon leaves it alone. */
export function useAddonSummary() {
  return {
    /** The addon of the game that is played. */
    game: useShared((addon) => addon?.game ?? null),
    health: useShared((addon) => addon?.install.health ?? 'checking'),
    /** Null while there is nothing to keep in step. */
    character: useShared((addon) => addon?.character ?? null),
    /** The player was seen in a guild, and home says what can be done about it. */
    promptsAdmission: useShared((addon) => addon?.promptsAdmission ?? false),
  };
}

/** Hands a screen what it needs of the addon; null leaves nothing to show. */
export function withAddon<Props extends object, Known extends Partial<Props>>(
  Screen: ComponentType<Props>,
  read: (addon: WorkspaceAddon | null) => Known | null,
): ComponentType<Omit<Props, keyof Known>> {
  return function WithAddon(props) {
    const known = read(useShared((addon) => addon));
    return known && <Screen {...({ ...props, ...known } as unknown as Props)} />;
  };
}
