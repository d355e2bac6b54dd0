import { Flame, HeartPulse, Skull, Swords } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/renderer/src/ui/raised/tabs';
import { Sample } from '../../sample';

export const title = 'Tabs';

const TABS = [
  { name: 'Damage', Icon: Swords },
  { name: 'Healing', Icon: HeartPulse },
  { name: 'Deaths', Icon: Skull },
  { name: 'Threat', Icon: Flame },
];

type Variant = ComponentProps<typeof TabsList>['variant'];

function Fight({
  variant,
  icons,
  ...props
}: ComponentProps<typeof Tabs> & { variant: Variant; icons?: boolean }) {
  return (
    <Tabs {...props} className="min-w-72">
      <TabsList variant={variant} aria-label="Fight">
        {TABS.map(({ name, Icon }) => (
          <TabsTrigger key={name} value={name} disabled={name === 'Threat'}>
            {icons && <Icon aria-hidden />}
            {name}
          </TabsTrigger>
        ))}
      </TabsList>
      {TABS.map(({ name }) => (
        <TabsContent key={name} value={name} className="text-muted">
          {name} of the whole raid
        </TabsContent>
      ))}
    </Tabs>
  );
}

export default function TabsDemo() {
  return (['default', 'line', 'segmented'] as const).map((variant) => (
    <Sample key={variant} label={variant}>
      <div className="flex flex-wrap items-start gap-x-8 gap-y-4">
        <Fight variant={variant} />
        <Fight variant={variant} icons activation="automatic" defaultValue="Healing" />
        <Fight variant={variant} icons orientation="vertical" />
      </div>
    </Sample>
  ));
}
