import { useState } from 'react';
import { LoadMore } from '@/renderer/src/ui/load-more';
import { NumberInput } from '@/renderer/src/ui/number-input';
import { PageTabs } from '@/renderer/src/ui/page-tabs';
import { SegmentedControl } from '@/renderer/src/ui/segmented-control';
import { Sample } from '../../sample';

export const title = 'Choices and numbers';

const RANGES = ['Today', 'This week', 'This month', 'Whole season'].map((label) => ({
  value: label,
  label,
}));

const LONG = [
  ...RANGES,
  { value: 'raid', label: 'Since the guild first went into Crucible of Storms' },
];

const PAGES = [
  { value: 'summary', label: 'Summary' },
  { value: 'skills', label: 'Skills' },
  { value: 'taken', label: 'Damage taken' },
];

function Amount({ refuse }: { refuse?: boolean }) {
  const [amount, setAmount] = useState<number | undefined>(120);
  return (
    <>
      <NumberInput
        aria-label="Amount"
        min={0}
        placeholder="None"
        className="h-9 w-24 rounded-lg border border-input bg-control px-3"
        value={amount}
        onChange={(next) => {
          if (!refuse) setAmount(next);
        }}
      />
      <span className="text-muted text-xs">{amount ?? 'none'}</span>
    </>
  );
}

export default function ChoicesDemo() {
  const [range, setRange] = useState('This week');
  const [sub, setSub] = useState('summary');
  const [loading, setLoading] = useState(false);
  return (
    <>
      <Sample label="Segments">
        <SegmentedControl label="Range" value={range} options={RANGES} onChange={setRange} />
        <SegmentedControl label="None chosen" value={null} options={RANGES} onChange={setRange} />
      </Sample>
      <Sample label="Too narrow">
        <div className="w-72">
          <SegmentedControl label="Range" value={range} options={LONG} onChange={setRange} />
        </div>
      </Sample>
      <Sample label="Page tabs">
        <div className="w-full max-w-lg">
          <PageTabs label="Fight" value={sub} options={PAGES} onChange={setSub} />
          <p className="py-3 text-muted">{sub}</p>
        </div>
      </Sample>
      <Sample label="Number">
        <Amount />
        <Amount refuse />
      </Sample>
      <Sample label="More">
        <LoadMore hasMore loading={loading} onLoadMore={() => setLoading(true)} />
        <LoadMore hasMore loading onLoadMore={() => {}} />
      </Sample>
    </>
  );
}
