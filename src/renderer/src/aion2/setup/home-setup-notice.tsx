import { Button } from '../../ui/flat/button';
import { Tip } from '../../ui/flat/tooltip';
import { useHomeSetupNotice } from './use-home-setup-notice';

type HomeSetupNoticeProps = { damageMeter: boolean; onOpen: () => void };

export function HomeSetupNotice({ damageMeter, onOpen }: HomeSetupNoticeProps) {
  const { notice } = useHomeSetupNotice(damageMeter);
  if (!notice) return null;
  return (
    <div
      role="status"
      data-setup-notice=""
      className="bv-card flex items-center gap-2.5 rounded-2xl py-2 pr-2 pl-3.5"
    >
      <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-warning" />
      <Tip content={notice.status}>
        <span className="min-w-0 flex-1 truncate text-sm">{notice.status}</span>
      </Tip>
      <Button variant="primary" size="sm" onClick={onOpen}>
        {notice.action}
      </Button>
    </div>
  );
}
