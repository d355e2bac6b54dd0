import { useMutation, useQueries } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { useState } from 'react';

interface Preferences {
  publishBossFights?: boolean;
}

const QUERIES = {
  preferences: {
    query: makeFunctionReference<'query', Record<string, never>, Preferences>(
      'userPreferences:preferences',
    ),
    args: {},
  },
};

const updatePreferences = makeFunctionReference<'mutation', Required<Preferences>, unknown>(
  'userPreferences:update',
);

const DETAILS = {
  on: 'Boss fights go to the Armory leaderboard after each dungeon, under your linked character',
  off: 'Fights stay on this PC unless you publish one',
  failed: 'Could not change this setting. Try again.',
};

/** A failed query answers with an error here, which hides the setting and leaves its page alone. */
function usePreferences(): Preferences | undefined {
  const { preferences } = useQueries(QUERIES);
  return preferences instanceof Error ? undefined : preferences;
}

export function useBossFightPublishingShown(): boolean {
  return !!usePreferences();
}

export function useBossFightPublishing() {
  const checked = usePreferences()?.publishBossFights ?? null;
  const update = useMutation(updatePreferences);
  const [change, setChange] = useState<'idle' | 'saving' | 'failed'>('idle');
  const failed = change === 'failed';

  async function choose(publishBossFights: boolean) {
    if (change === 'saving') return;
    setChange('saving');
    try {
      await update({ publishBossFights });
      setChange('idle');
    } catch {
      setChange('failed');
    }
  }

  return {
    /** Null until the account's preferences are known. */
    checked,
    choose,
    detail: DETAILS[failed ? 'failed' : checked ? 'on' : 'off'],
    failed,
  };
}
