import { useSyncExternalStore } from 'react';

function followDialogs(listener: () => void) {
  const observer = new MutationObserver(listener);
  observer.observe(document.body, { subtree: true, attributeFilter: ['open'] });
  return () => observer.disconnect();
}

/** Whether a modal dialog keeps everything else from being used. */
export function useDialogOpen(): boolean {
  return useSyncExternalStore(followDialogs, () => document.querySelector('dialog:modal') !== null);
}
