import { ArrowLeftRight } from 'lucide-react';
import { Picture } from '../ui/picture';

/** The square picture of an item. */
export function ItemArt({ icon, size = '2.25rem' }: { icon: string | undefined; size?: string }) {
  return (
    <span
      aria-hidden
      className="grid shrink-0 place-items-center overflow-hidden rounded-lg bg-deep text-faint inset-ring inset-ring-border"
      style={{ width: size, height: size }}
    >
      <Picture
        src={icon}
        className="size-full object-cover"
        otherwise={<ArrowLeftRight size={18} />}
      />
    </span>
  );
}
