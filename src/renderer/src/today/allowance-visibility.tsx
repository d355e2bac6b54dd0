import { SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { type Aion2Allowance, aion2Allowances } from '@/shared/aion2-allowances/catalog';
import { HISTORY_PICKER } from '../aion2/history/history-picker-parts';
import { allowances } from '../backend/functions/allowances';
import { useOrder } from '../backend/use-order';
import { Popover, PopoverContent, PopoverTrigger } from '../ui/raised/popover';
import { Switch } from '../ui/switch';
import { allowanceName } from './standing-texts';

export function AllowanceVisibility({ hidden }: { hidden: readonly string[] }) {
  const [failures, setFailures] = useState<HTMLElement | null>(null);
  const [latest, setLatest] = useState<string | null>(null);
  const isShown = ({ key }: Aion2Allowance) => !hidden.includes(key);
  const count = `${aion2Allowances.filter(isShown).length} of ${aion2Allowances.length}`;
  return (
    <Popover>
      <PopoverTrigger
        className={HISTORY_PICKER.trigger}
        aria-label={`Allowances shown: ${count}`}
        title="Choose what the board shows"
      >
        <SlidersHorizontal aria-hidden />
        Showing {count}
      </PopoverTrigger>
      {/* A choice may still fail when this is closed again. */}
      <PopoverContent keepMounted data-dense-type="" align="end" className={HISTORY_PICKER.popup}>
        <ul aria-label="Allowances on the board" className="max-h-80 overflow-y-auto">
          {aion2Allowances.map((allowance) => (
            <AllowanceChoice
              key={allowance.key}
              allowance={allowance}
              shown={isShown(allowance)}
              failures={allowance.key === latest ? failures : null}
              onChange={setLatest}
            />
          ))}
        </ul>
        <div ref={setFailures} />
      </PopoverContent>
    </Popover>
  );
}

interface AllowanceChoiceProps {
  allowance: Aion2Allowance;
  shown: boolean;
  /** Where a failure is told, below the list, which scrolls; null unless it was changed last. */
  failures: HTMLElement | null;
  onChange: (key: string) => void;
}

function AllowanceChoice({ allowance, shown, failures, onChange }: AllowanceChoiceProps) {
  const { key, scope } = allowance;
  const { run, busy, failure } = useOrder(allowances.setHidden, {
    about: `allowance ${key}`,
    otherwise: 'Couldn’t save that. Try again.',
  });
  const name = allowanceName(allowance);
  return (
    <li className="flex min-h-8 items-center justify-between gap-3 rounded-md px-2 text-sm">
      <span className="min-w-0 truncate">
        {name}
        {scope === 'server' && <span className="text-faint"> · server</span>}
      </span>
      <Switch
        label={`Show ${name}`}
        checked={shown}
        disabled={busy}
        onChange={(checked) => {
          onChange(key);
          void run({ key, hidden: !checked });
        }}
      />
      {failure &&
        failures &&
        createPortal(
          <p role="alert" className={HISTORY_PICKER.footer}>
            {failure}
          </p>,
          failures,
        )}
    </li>
  );
}
