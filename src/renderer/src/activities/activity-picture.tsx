import type { ReactNode } from 'react';
import { Picture } from '../ui/picture';

/** A picture that fills its box, such as an activity's; the glyph where there is none to show. */
export function ActivityPicture({ url, glyph }: { url: string | null; glyph: ReactNode }) {
  return <Picture src={url} className="size-full object-cover" otherwise={glyph} />;
}
