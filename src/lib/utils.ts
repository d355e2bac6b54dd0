import { type ClassValue, clsx } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

// The theme's own names: unknown to the merger, `text-2xs` would count as a colour.
const merge = extendTailwindMerge({
  extend: {
    theme: { text: ['2xs'], shadow: ['action', 'panel'] },
    classGroups: { 'bg-image': [{ bg: ['action'] }] },
  },
});

/** Joins class names; of two utilities of the same kind the later one wins. */
export function cn(...classes: ClassValue[]) {
  return merge(clsx(classes));
}
