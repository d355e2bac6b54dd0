import { type ComponentProps, type ReactNode, useState } from 'react';
import { cn } from './cn';

interface PictureProps extends Omit<ComponentProps<'img'>, 'src' | 'alt' | 'loading'> {
  src: string | null | undefined;
  /** Stands in for a picture that is missing; by default, one that can't be loaded keeps its place. */
  otherwise?: ReactNode;
}

/** Goes with a text that says as much. */
export function Picture({ src, otherwise, className, onError, ...props }: PictureProps) {
  const [failed, setFailed] = useState<string | null>(null);
  if (!src || (src === failed && otherwise)) return otherwise;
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
