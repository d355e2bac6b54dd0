import { createContext, useContext, useSyncExternalStore } from 'react';
import { never } from '../hooks/use-store';

/** How a popup can be closed by those that are nested in it; null outside of any. */
export const SurroundingPopupContext = createContext<{ close(event: Event): void } | null>(null);

/** A native modal dialog makes everything outside it inert, so popups in it stay inside. */
export const ModalHostContext = createContext<HTMLElement | null>(null);

/** The element into which popups are put; none while rendering without a page. */
export function usePopupHost(): HTMLElement | null {
  const modal = useContext(ModalHostContext);
  const page = useSyncExternalStore(
    never,
    () => document.body,
    () => null,
  );
  return modal ?? page;
}

const TABBABLE = [
  'a[href]',
  'button',
  'input:not([type="hidden"])',
  'select',
  'textarea',
  '[tabindex]',
  '[contenteditable="true"]',
]
  .map((selector) => `${selector}:not(:disabled, [tabindex="-1"])`)
  .join();

export function firstTabbable(root: ParentNode | null | undefined): HTMLElement | undefined {
  return root?.querySelector<HTMLElement>(TABBABLE) ?? undefined;
}
