/*
 * Renders a strip of underlined tabs and reports which one is picked; it keeps no state, so the
 * selection follows the `value` handed in.
 */
import { Tabs, TabsList, TabsTab } from 'tessel/bindings/tabs';
import type { ChoiceOption } from './dense-controls';

type PageTabsProps<Value extends string> = {
  label: string;
  value: Value;
  options: readonly ChoiceOption<Value>[];
  onChange: (value: Value) => void;
};

/** Chooses between the sub-pages of a page, which the page itself shows. */
export function PageTabs<Value extends string>({
  label,
  value,
  options,
  onChange,
}: PageTabsProps<Value>) {
  return (
    <Tabs
      className="contents"
      value={value}
      onValueChange={(next) => {
        // The kit reports a value of its own typing. Looking it up in `options` gives `onChange` a
        // real `Value` without a cast, and a value that matches no option is dropped.
        const option = options.find((candidate) => candidate.value === next);
        if (option) onChange(option.value);
      }}
    >
      <TabsList aria-label={label} className="flex flex-wrap gap-x-6 border-b">
        {options.map((option) => (
          <TabsTab
            key={option.value}
            value={option.value}
            className="-mb-px h-9 border-transparent border-b-2 font-medium text-muted text-sm transition-colors hover:text-foreground data-selected:border-primary data-selected:text-foreground"
          >
            {option.label}
          </TabsTab>
        ))}
      </TabsList>
    </Tabs>
  );
}
