import { cn } from '@/lib/utils';

/** Half of a letter that takes up two places. */
const HALF_LETTER = /[\uD800-\uDBFF]$/;

export function initials(name: string) {
  return name.slice(0, 2).replace(HALF_LETTER, '').toUpperCase();
}

/** The same for a name wherever it stands, so that players tell their characters apart. */
function hueOf(name: string) {
  let hash = 0;
  for (const letter of name) hash = (Math.imul(hash, 31) + (letter.codePointAt(0) ?? 0)) | 0;
  return (Math.imul(hash, 0x9e3779b1) >>> 0) % 360;
}

/** A picture made of a character's initials; its name must stand beside it. */
export function CharacterAvatar({ name, className }: { name: string; className?: string }) {
  return (
    <span
      aria-hidden
      data-initials={initials(name)}
      style={{ color: `hsl(${hueOf(name)} 75% 80%)` }}
      className={cn(
        'grid size-8 shrink-0 place-items-center rounded-full bg-white/10 inset-ring inset-ring-current/30 font-semibold text-[0.6875rem] before:content-[attr(data-initials)]',
        className,
      )}
    />
  );
}
