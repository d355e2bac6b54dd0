import { useState } from 'react';
import type { UpdateState } from '@/shared/app-update';
import { useAppUpdateState } from '../../player/use-app-update';
import { useUpdateDismissal } from '../../player/use-update-dismissal';

export interface UpdateNotice {
  version: string;
  title: string;
}

interface NoticeSource {
  state: UpdateState | null;
  dismissedVersion: string | null;
  inCombat: boolean;
}

/** The update to offer, if any: nobody is asked to restart in a fight. */
export function updateNotice({
  state,
  dismissedVersion,
  inCombat,
}: NoticeSource): UpdateNotice | null {
  if (inCombat || state?.status !== 'ready' || state.version === dismissedVersion) return null;
  const { version } = state;
  return {
    version,
    title: `Brevane ${version} is ready. Restarting takes a few seconds and does not close the game.`,
  };
}

export function useUpdateNotice(inCombat: boolean) {
  const state = useAppUpdateState();
  const { dismissedVersion, dismissUpdate } = useUpdateDismissal();
  const notice = updateNotice({ state, dismissedVersion, inCombat });

  return {
    notice,
    /** Whether the user agreed, so that the app restarts. */
    async restart(): Promise<boolean> {
      if (!notice) throw new Error('No update on offer');
      const agreed = await window.bvOverlay.confirmAppUpdate();
      if (agreed) {
        window.bvOverlay.recordFeatureUse({ feature: 'app_updates', action: 'prompt_restarted' });
      }
      return agreed;
    },
    later() {
      if (!notice) return;
      dismissUpdate(notice.version);
      window.bvOverlay.recordFeatureUse({ feature: 'app_updates', action: 'prompt_dismissed' });
    },
  };
}

type RestartPhase = 'idle' | 'asking' | 'restarting';

/** A restart that the main process confirms with the user; to decline it puts the update off. */
export function useConfirmedRestart(restart: () => Promise<boolean>, later: () => void) {
  const [phase, setPhase] = useState<RestartPhase>('idle');
  const [failed, setFailed] = useState(false);

  async function press() {
    if (phase !== 'idle') return;
    setFailed(false);
    setPhase('asking');
    try {
      const restarting = await restart();
      setPhase(restarting ? 'restarting' : 'idle');
      if (!restarting) later();
    } catch {
      setFailed(true);
      setPhase('idle');
    }
  }

  return { phase, failed, press };
}

export const RESTART_FAILED = 'Could not restart. Open Brevane to update.';

export interface OfferedUpdate {
  notice: UpdateNotice;
  restart: () => Promise<boolean>;
  later: () => void;
}
