import { cn } from '@/lib/utils';

/** Half of a letter that takes up two places. */
const HALF_LETTER = /[\uD800-\uDBFF]$/;

export function initials(name: string) {
  return name.slice(0, 2).replace(HALF_LETTER, '').toUpperCase();
}

/** A picture made of a character's initials; its name must stand beside it. */
export function CharacterAvatar({ name, className }: { name: string; className?: string }) {
  return (
    <span
      aria-hidden
      data-initials={initials(name)}
      className={cn(
        'grid size-8 shrink-0 place-items-center rounded-full bg-white/10 font-semibold text-[11px] before:content-[attr(data-initials)]',
        className,
      )}
    />
  );
}
