import { type ReactNode, useState } from 'react';

/** A picture that fills its box, such as an activity's; the glyph where there is none to show. */
export function ActivityPicture({ url, glyph }: { url: string | null; glyph: ReactNode }) {
  const [failed, setFailed] = useState<string | null>(null);
  if (!url || url === failed) return glyph;
  return (
    <img
      src={url}
      alt=""
      loading="lazy"
      className="size-full object-cover"
      onError={() => setFailed(url)}
    />
  );
}
