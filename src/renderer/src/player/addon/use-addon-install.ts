import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { InstalledAddon } from '@/shared/addon/addon-install';
import type { AddonInstallLocation } from '@/shared/addon/addon-location';
import type { Tone } from '../../ui/status-badge';
import { SAVED_SNAPSHOT_QUERY_KEY } from './use-saved-game-snapshot';

export const INSTALL_QUERY_KEY = ['vantor', 'addon-install'] as const;

export type AddonInstallHealth =
  'checking' | 'detect-failed' | 'game-missing' | 'not-installed' | 'installed';

/** A failed look has no badge: it says more than fits there. */
export const INSTALL_BADGES: Readonly<
  Record<Exclude<AddonInstallHealth, 'detect-failed'>, { tone: Tone; label: string }>
> = {
  checking: { tone: 'neutral', label: 'Checking…' },
  'game-missing': { tone: 'warning', label: 'Game not found' },
  'not-installed': { tone: 'neutral', label: 'Not installed' },
  installed: { tone: 'success', label: 'Installed' },
};

interface InstallState {
  detected: AddonInstallLocation;
  /** Null when there is no game, and for a folder that was chosen just now. */
  status: InstalledAddon | null;
}

async function addonInstallState(): Promise<InstallState> {
  const detected = await window.bvVantor.detectAddonInstall();
  const status = detected.addonsPath ? await window.bvVantor.getInstalledStatus() : null;
  return { detected, status };
}

async function installAddon() {
  const { ok, error } = await window.bvVantor.installAddon();
  if (!ok) throw new Error(error || 'Install failed.');
}

/** The main process's own sentence. */
export function failureMessage(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}

function healthOf(failed: boolean, state: InstallState | undefined): AddonInstallHealth {
  if (failed) return 'detect-failed';
  if (state && !state.detected.addonsPath) return 'game-missing';
  if (!state?.status) return 'checking';
  return state.status.installed ? 'installed' : 'not-installed';
}

/**
 * The addon on this computer. Everybody sees the same install; whether an operation runs, and how
 * it ended, is known only to the caller that started it.
 */
export function useAddonInstall() {
  const cache = useQueryClient();
  const query = useQuery({
    queryKey: INSTALL_QUERY_KEY,
    queryFn: addonInstallState,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    retryOnMount: false,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  const readAgain = () => cache.invalidateQueries({ queryKey: INSTALL_QUERY_KEY });

  const installing = useMutation({
    async mutationFn() {
      await installAddon();
      await readAgain();
    },
  });
  const choosing = useMutation({
    async mutationFn() {
      const detected = await window.bvVantor.chooseAddonFolder();
      if (!detected) return;
      installing.reset();
      // An answer about the former folder may still be on its way.
      await cache.cancelQueries({ queryKey: INSTALL_QUERY_KEY });
      cache.setQueryData<InstallState>(INSTALL_QUERY_KEY, { detected, status: null });
      await Promise.all([
        readAgain(),
        cache.resetQueries({ queryKey: SAVED_SNAPSHOT_QUERY_KEY, exact: true }),
      ]);
    },
  });

  const { data, dataUpdatedAt, isError, error, isFetching } = query;
  const addonsPath = data?.detected.addonsPath ?? null;

  function installOutcome(): { ok: true } | { ok: false; message: string } | null {
    if (installing.isSuccess) return { ok: true };
    if (installing.isError) return { ok: false, message: failureMessage(installing.error) };
    return data?.status?.updatedFrom ? { ok: true } : null;
  }

  return {
    health: healthOf(isError, data),
    /** The game's folder for addons. */
    addonsPath,
    /** Another one after every look at the folder: the addon's data has to be written anew then. */
    syncRevision: `${addonsPath ?? ''}:${dataUpdatedAt}`,
    version: data?.status?.version ?? null,
    detectError: isError ? failureMessage(error) : null,
    detect() {
      installing.reset();
      choosing.reset();
      void readAgain();
    },
    chooseFolder: () => choosing.mutateAsync().catch(() => {}),
    choosingFolder: choosing.isPending,
    folderError: choosing.isError ? failureMessage(choosing.error) : null,
    busy: installing.isPending || choosing.isPending || isFetching,
    install: () => installing.mutateAsync().catch(() => {}),
    installing: installing.isPending,
    installOutcome: installOutcome(),
  };
}

export type AddonInstallInfo = ReturnType<typeof useAddonInstall>;
