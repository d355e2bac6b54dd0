import type { ComponentProps } from 'react';
import { Tabs, TabsIndicator, TabsList, TabsPanel, TabsTab } from 'tessel/bindings/tabs';

export const title = 'Tabs';

const NAMES = ['Damage', 'Healing', 'Deaths', 'Timeline'];

const INDICATOR =
  'absolute top-(--active-tab-top) left-(--active-tab-left) h-(--active-tab-height) ' +
  'w-(--active-tab-width) rounded bg-accent transition-all duration-200';

function Fight(props: ComponentProps<typeof Tabs>) {
  return (
    <Tabs {...props} className="flex gap-3 data-[orientation=horizontal]:flex-col">
      <TabsList
        aria-label="Fight"
        className="relative isolate flex self-start rounded bg-surface data-[orientation=vertical]:flex-col"
      >
        <TabsIndicator className={`${INDICATOR} -z-1`} />
        {NAMES.map((name) => (
          <TabsTab
            key={name}
            value={name}
            disabled={name === 'Deaths'}
            className="px-3 py-1 data-disabled:opacity-50"
          >
            {name}
          </TabsTab>
        ))}
      </TabsList>
      {NAMES.map((name) => (
        <TabsPanel
          key={name}
          value={name}
          className="transition-opacity data-ending-style:absolute data-ending-style:opacity-0 data-starting-style:opacity-0"
        >
          {name} of the fight
        </TabsPanel>
      ))}
    </Tabs>
  );
}

export default function TabsDemo() {
  return (
    <div className="grid gap-6">
      <Fight />
      <Fight activation="manual" orientation="vertical" defaultValue="Healing" />
      <div dir="rtl">
        <Fight loop={false} hiddenUntilFound />
      </div>
    </div>
  );
}
