import { CalendarCheck, Gem } from 'lucide-react';
import { useState } from 'react';
import { ContentRow } from '@/renderer/src/ui/content-row';
import { Button } from '@/renderer/src/ui/flat/button';
import {
  DetailSkeleton,
  PageSkeleton,
  SectionSkeleton,
  TilesSkeleton,
} from '@/renderer/src/ui/flat/skeleton';
import { Panel, Section } from '@/renderer/src/ui/section';
import { SettingRow } from '@/renderer/src/ui/setting-row';
import { StatusBadge } from '@/renderer/src/ui/status-badge';
import { Switch } from '@/renderer/src/ui/switch';

export const title = 'Sections and rows';

const LONG = 'The whole road from Emberfall to the lighthouse at the end of the northern coast';

function Settings() {
  const [on, setOn] = useState(true);
  return (
    <Section title="Settings">
      <SettingRow label="Sound" detail="Plays with every alert">
        <Switch label="Sound" checked={on} onChange={setOn} />
      </SettingRow>
      <SettingRow label="Ready" tone="success" detail="Waiting for combat.">
        <Button size="sm">Show HUD</Button>
      </SettingRow>
      <SettingRow label="Panel key" warning detail="Another app uses this key. Pick another.">
        <Switch label="Panel key" checked={false} disabled />
      </SettingRow>
      <SettingRow label={LONG} detail={LONG}>
        <Switch label={LONG} checked disabled />
      </SettingRow>
      <SettingRow label="Only a label" />
    </Section>
  );
}

export default function RowsDemo() {
  const [selected, setSelected] = useState('raid');
  return (
    <div className="grid items-start gap-6 py-3 lg:grid-cols-2">
      <Section
        title="Activities"
        badge={<StatusBadge>3</StatusBadge>}
        action={
          <Button size="sm" variant="ghost">
            See all
          </Button>
        }
      >
        <ContentRow
          icon={<CalendarCheck className="size-4.5" />}
          tone="success"
          eyebrow="Today · 8:00 PM"
          badge={<StatusBadge tone="success">Signed up</StatusBadge>}
          title="Abyssal Forge"
          detail="Boss raid · 6 of 16 going"
          selected={selected === 'raid'}
          onOpen={() => setSelected('raid')}
        />
        <ContentRow
          icon={<CalendarCheck className="size-4.5" />}
          eyebrow={LONG}
          badge={<StatusBadge tone="info">Upcoming</StatusBadge>}
          title={LONG}
          detail={LONG}
          selected={selected === 'long'}
          onOpen={() => setSelected('long')}
        />
        <ContentRow icon={<Gem className="size-4.5" />} title="Can't be opened">
          <Button size="sm">Open roll</Button>
        </ContentRow>
      </Section>
      <Settings />
      <Panel>
        <p className="p-4 text-muted">A panel without a title.</p>
      </Panel>
      <SectionSkeleton rows={2} />
      <TilesSkeleton tiles={3} />
      <DetailSkeleton label="Loading the activity" />
      <PageSkeleton label="Loading the page" />
    </div>
  );
}
