import { type ComponentProps, type ReactNode, useState } from 'react';
import { cn } from './cn';

interface PictureProps extends Omit<ComponentProps<'img'>, 'alt' | 'loading'> {
  src: string;
  /** Takes its place when it can't be loaded; by default that stays empty. */
  otherwise?: ReactNode;
}

/** Goes with a text that says as much. */
export function Picture({ src, otherwise, className, onError, ...props }: PictureProps) {
  const [failed, setFailed] = useState<string | null>(null);
  if (src === failed && otherwise) return otherwise;
  return (
    <img
      draggable={false}
      {...props}
      src={src}
      alt=""
      loading="lazy"
      className={cn(className, src === failed && 'invisible')}
      onError={(event) => {
        setFailed(src);
        onError?.(event);
      }}
    />
  );
}
