import { useState } from 'react';
import { cn } from '@/lib/utils';
import { CharacterAvatar } from '../ui/character-avatar';
import { Picture } from '../ui/picture';
import type { GameClass } from './game-classes';

const SIZES = {
  sm: { frame: 'size-6', ring: 'p-px', badge: 'size-3', initials: 'text-[0.5625rem]' },
  md: { frame: 'size-9', ring: 'p-0.5', badge: 'size-4', initials: '' },
  lg: { frame: 'size-12', ring: 'p-[3px]', badge: 'size-5', initials: 'text-sm' },
};

type MemberAvatarProps = {
  name: string;
  imageUrl: string | null | undefined;
  gameClass: GameClass | null;
  size?: keyof typeof SIZES;
};

/** A member's picture in the colour of its class; its name must stand beside it. */
export function MemberAvatar({ name, imageUrl, gameClass, size = 'md' }: MemberAvatarProps) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  const { frame, ring, badge, initials } = SIZES[size];
  const emblem = gameClass?.icon;
  if (imageUrl && imageUrl !== failedUrl) {
    return (
      <span className={cn('relative shrink-0', frame)}>
        <span
          className={cn('block size-full rounded-full', ring)}
          style={{ backgroundColor: gameClass?.color ?? undefined }}
        >
          <Picture
            src={imageUrl}
            className="size-full rounded-full object-cover"
            onError={() => setFailedUrl(imageUrl)}
          />
        </span>
        <Picture
          src={emblem}
          className={cn('absolute right-0 bottom-0 rounded-full ring-2 ring-card', badge)}
        />
      </span>
    );
  }
  return (
    <Picture
      src={emblem}
      className={cn('shrink-0 rounded-lg', frame)}
      otherwise={<CharacterAvatar name={name} className={cn(frame, initials)} />}
    />
  );
}

type ClassNameProps = { name: string; gameClass: GameClass | null; className?: string };

/** A character's name in the colour of its class. */
export function ClassName({ name, gameClass, className }: ClassNameProps) {
  return (
    <span
      className={cn('block truncate', className)}
      style={{ color: gameClass?.color ?? undefined }}
    >
      {name}
    </span>
  );
}
