import { cn } from '@/lib/utils';

/** The initials of a character; its name must stand beside it. */
export function CharacterAvatar({ name, className }: { name: string; className?: string }) {
  return (
    <span
      aria-hidden
      className={cn(
        'grid size-8 shrink-0 place-items-center rounded-full bg-white/10 font-semibold text-[11px]',
        className,
      )}
    >
      {name.slice(0, 2).toUpperCase()}
    </span>
  );
}
