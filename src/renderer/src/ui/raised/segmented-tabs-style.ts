/** Large underlined tabs, each as wide as its text. */
export const segmentedTabsListClassName = 'h-11 gap-5 sm:h-10';

export const segmentedTabsTriggerClassName =
  'h-full px-0.5 after:absolute after:inset-x-0 after:bottom-0 after:h-0.5 after:rounded-full data-selected:after:bg-foreground';
