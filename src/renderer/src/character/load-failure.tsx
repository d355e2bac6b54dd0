import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Notice } from '../ui/notice';

/** Says that something couldn't be loaded, such as "your rewards". */
export function LoadFailure({ what, action }: { what: string; action?: ReactNode }) {
  return (
    <Notice
      tone="warning"
      icon={<TriangleAlert className="size-5" />}
      title={`Couldn't load ${what}`}
      action={action}
    >
      Check your connection and try again.
    </Notice>
  );
}
