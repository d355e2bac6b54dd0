import { ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';
import type { VantorBridge } from '@/bridge/api';
import { BugReportForm } from '../account/bug-report-form';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { SettingRow } from '../ui/setting-row';
import { CombatRecording, type RecordingBridge } from './combat-recording';
import { DebugLogRow, type LogBridge } from './debug-log-row';

type SummaryBridge = Pick<VantorBridge, 'aion2SupportReport' | 'recordFeatureUse'>;
type ToolsBridge = SummaryBridge & LogBridge & RecordingBridge;
type DebugBridge = ToolsBridge & Pick<VantorBridge, 'saveBugReport' | 'openDiscord'>;

type DebugMenuProps = { bridge: DebugBridge; version?: string | null };

export function DebugMenu({ bridge, version }: DebugMenuProps) {
  return (
    <div className="h-full overflow-y-auto [scrollbar-gutter:stable]">
      <div className="mx-auto flex max-w-xl flex-col gap-5 p-3.5 in-data-overlay-dense:max-w-160 in-data-overlay-dense:p-4">
        <header className="flex items-baseline justify-between gap-3">
          <h2 className="font-semibold text-sm in-data-overlay-dense:text-xl">Report a problem</h2>
          {version && <p className="truncate text-faint text-xs">Version {version}</p>}
        </header>
        <BugReportForm bridge={bridge} onGetHelp={() => bridge.openDiscord()} />
        <AdvancedTools bridge={bridge} />
      </div>
    </div>
  );
}

export function AdvancedTools({ bridge }: { bridge: ToolsBridge }) {
  const [open, setOpen] = useState(false);
  const panel = useId();
  return (
    <div className="flex flex-col gap-2.5 border-t pt-3">
      <button
        type="button"
        aria-expanded={open}
        aria-controls={open ? panel : undefined}
        className="flex items-center gap-1 self-start rounded-sm text-muted text-xs transition-colors hover:text-foreground"
        onClick={() => setOpen(!open)}
      >
        <ChevronRight
          aria-hidden
          className={cn('size-3.5 transition-transform', open && 'rotate-90')}
        />
        Advanced tools
      </button>
      {open && (
        <div id={panel} className="divide-y divide-border rounded-lg border">
          <DebugSummary bridge={bridge} />
          <DebugLogRow bridge={bridge} />
          <CombatRecording bridge={bridge} />
        </div>
      )}
    </div>
  );
}

const COPY_LABEL = { idle: 'Copy', pending: 'Copying…', copied: 'Copied', failed: 'Copy' };

export function DebugSummary({ bridge }: { bridge: SummaryBridge }) {
  const [copy, setCopy] = useState<keyof typeof COPY_LABEL>('idle');
  const failed = copy === 'failed';

  async function copySummary() {
    setCopy('pending');
    try {
      await navigator.clipboard.writeText(await bridge.aion2SupportReport());
      setCopy('copied');
    } catch {
      return setCopy('failed');
    }
    bridge.recordFeatureUse({ feature: 'fights_window', action: 'log_copied' });
  }

  return (
    <SettingRow
      label="Debug summary"
      detail={
        failed
          ? 'Could not copy. Save a report instead.'
          : 'App version and diagnostics, without game data'
      }
      warning={failed}
    >
      <Button size="sm" disabled={copy === 'pending'} onClick={() => void copySummary()}>
        {COPY_LABEL[copy]}
      </Button>
    </SettingRow>
  );
}
