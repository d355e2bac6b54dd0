import { Search } from 'lucide-react';
import { useRef } from 'react';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';

interface SearchFieldProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
  /** The player has come to search. */
  opened?: boolean;
}

/** The search of a small window over the game. */
export function SearchField({ label, value, onChange, opened = false }: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  useMountEffect(() => {
    if (opened) field.current?.focus();
  });
  return (
    <span className="relative flex items-center">
      <Search aria-hidden className="pointer-events-none absolute left-2 size-3 text-faint" />
      <input
        ref={field}
        type="search"
        aria-label={label}
        placeholder={label}
        maxLength={60}
        value={value}
        className="h-6 w-full rounded-sm bg-control pr-2 pl-6.5 text-xs outline-offset-0"
        onChange={({ target }) => onChange(target.value)}
      />
    </span>
  );
}
