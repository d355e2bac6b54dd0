export const isBrowser = typeof window !== 'undefined' && typeof document !== 'undefined';

export function isIOS() {
  if (!isBrowser) return false;
  const { platform, maxTouchPoints } = navigator;
  // A tablet calls itself a desktop computer, but no such computer has a touch screen.
  return /iPhone|iPad|iPod/.test(platform) || (platform === 'MacIntel' && maxTouchPoints > 1);
}

export function isRTL(el: Element | null | undefined) {
  return !!el && isBrowser && getComputedStyle(el).direction === 'rtl';
}
