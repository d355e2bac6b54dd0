import { ChartColumn } from 'lucide-react';
import { useAcknowledge } from '../player/acknowledged-notice';
import { useDeviceSetting } from '../player/use-device-setting';
import { Button } from '../ui/flat/button';
import { Notice } from '../ui/notice';

const USAGE_NOTICE_FLAG = 'usage-notice:v1';

export const SHARED_USAGE =
  'Which screens and features you use, how long the window is open, and whether updates install. Never your messages, notes, or character details.';

export function useUsageSharing() {
  return useDeviceSetting({
    name: 'usage-sharing',
    read: () => window.bvVantor.getUsageSharing(),
    write: (sharing) => window.bvVantor.setUsageSharing(sharing),
  });
}

type UsageNoticeProps = { userId: string | null; onOpenSettings: () => void };

/** Tells each account once that usage is shared, while it is. */
export function UsageNotice({ userId, onOpenSettings }: UsageNoticeProps) {
  const acknowledge = useAcknowledge(USAGE_NOTICE_FLAG, userId);
  const { value: sharing } = useUsageSharing();
  if (!acknowledge || sharing === false) return null;

  return (
    <Notice
      icon={<ChartColumn className="size-5" />}
      title="Brevane shares how the app is used"
      action={
        <div className="flex gap-2">
          <Button size="sm" variant="primary" onClick={acknowledge}>
            Got it
          </Button>
          <Button
            size="sm"
            variant="ghost"
            onClick={() => {
              acknowledge();
              onOpenSettings();
            }}
          >
            Turn it off in Settings
          </Button>
        </div>
      }
    >
      {SHARED_USAGE}
    </Notice>
  );
}
