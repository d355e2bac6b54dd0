import { useMutation } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { SlidersHorizontal } from 'lucide-react';
import { aion2Allowances } from '@/shared/aion2-allowances/catalog';
import { HISTORY_PICKER } from '../aion2/history/history-picker-parts';
import { Popover, PopoverContent, PopoverTrigger } from '../ui/raised/popover';
import { Switch } from '../ui/switch';
import { allowanceBoardApi } from './allowance-board';
import { allowanceName } from './standing-texts';

/** Shows the change everywhere in the window at once; a failed one takes itself back. */
function useHideAllowance() {
  const backend = useConvex();
  return useMutation({
    mutationFn: (change: { key: string; hidden: boolean }) =>
      backend.mutation(allowanceBoardApi.setHidden, change, {
        optimisticUpdate(answers, { key, hidden }) {
          const board = answers.getQuery(allowanceBoardApi.mine, {});
          if (!board) return;
          const keys = new Set(board.hidden);
          if (hidden) keys.add(key);
          else keys.delete(key);
          answers.setQuery(allowanceBoardApi.mine, {}, { ...board, hidden: [...keys] });
        },
      }),
  });
}

export function AllowanceVisibility({ hidden }: { hidden: readonly string[] }) {
  const { mutate, isError } = useHideAllowance();
  const shown = aion2Allowances.filter(({ key }) => !hidden.includes(key));
  const count = `${shown.length} of ${aion2Allowances.length}`;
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
      <PopoverContent data-dense-type="" align="end" className={HISTORY_PICKER.popup}>
        <ul aria-label="Allowances on the board" className="max-h-80 overflow-y-auto">
          {aion2Allowances.map((allowance) => {
            const name = allowanceName(allowance);
            return (
              <li
                key={allowance.key}
                className="flex min-h-8 items-center justify-between gap-3 rounded-md px-2 text-sm"
              >
                <span className="min-w-0 truncate">
                  {name}
                  {allowance.scope === 'server' && <span className="text-faint"> · server</span>}
                </span>
                <Switch
                  label={`Show ${name}`}
                  checked={shown.includes(allowance)}
                  onChange={(checked) => mutate({ key: allowance.key, hidden: !checked })}
                />
              </li>
            );
          })}
        </ul>
        {isError && (
          <p role="alert" className={HISTORY_PICKER.footer}>
            Couldn’t save that. Try again.
          </p>
        )}
      </PopoverContent>
    </Popover>
  );
}
