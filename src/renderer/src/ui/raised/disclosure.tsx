import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { cn } from '@/lib/utils';

interface DisclosureProps {
  label: string;
  className?: string;
  children: ReactNode;
}

/** Something that few people need: it is built when it is first opened, and then stays. */
export function Disclosure({ label, className, children }: DisclosureProps) {
  const [opened, setOpened] = useState(false);
  return (
    <details
      onToggle={({ currentTarget }) => setOpened(opened || currentTarget.open)}
      className={cn('text-xs [&[open]>summary>svg]:rotate-90', className)}
    >
      <summary className="flex w-fit cursor-pointer list-none items-center gap-1 rounded-sm text-muted-foreground transition-colors hover:text-foreground">
        <ChevronRight aria-hidden="true" className="size-3.5 shrink-0 transition-transform" />
        {label}
      </summary>
      {opened && <div className="pt-3">{children}</div>}
    </details>
  );
}
