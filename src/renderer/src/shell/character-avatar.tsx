import { cn } from '@/lib/utils';

/** A picture made of a character's initials; its name must stand beside it. */
export function CharacterAvatar({ name, className }: { name: string; className?: string }) {
  return (
    <span
      aria-hidden
      data-initials={name.slice(0, 2).toUpperCase()}
      className={cn(
        'grid size-8 shrink-0 place-items-center rounded-full bg-white/10 font-semibold text-[11px] before:content-[attr(data-initials)]',
        className,
      )}
    />
  );
}
