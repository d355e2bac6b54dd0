import { tabs } from 'tessel/core/components/tabs/tabs';
import { createParts } from './create-parts';

const parts = createParts(tabs, {
  root: 'div',
  list: 'div',
  tab: 'button',
  'tab-icon': 'span',
  indicator: 'span',
  panel: 'div',
});

export const Tabs = parts.Root;
export const TabsList = parts.List;
export const TabsTab = parts.Tab;
export const TabsTabIcon = parts.TabIcon;
export const TabsIndicator = parts.Indicator;
export const TabsPanel = parts.Panel;
