import { useQuery } from '@tanstack/react-query';
import { useId, useState } from 'react';
import type { VantorBridge } from '@/bridge/api';
import { Button } from '../ui/flat/button';
import { SettingRow } from '../ui/setting-row';

export type LogBridge = Pick<VantorBridge, 'debugLogTail' | 'revealDebugLog' | 'recordFeatureUse'>;

const REFRESH_MS = 2000;

export function DebugLogRow({ bridge }: { bridge: LogBridge }) {
  const [shown, setShown] = useState(false);
  const [openFailed, setOpenFailed] = useState(false);
  const log = useId();

  async function openFile() {
    setOpenFailed(false);
    try {
      await bridge.revealDebugLog();
    } catch {
      return setOpenFailed(true);
    }
    bridge.recordFeatureUse({ feature: 'fights_window', action: 'log_revealed' });
  }

  return (
    <div>
      <SettingRow
        label="Debug log"
        detail={openFailed ? 'Could not open the log file.' : 'Recent app events'}
        warning={openFailed}
      >
        <Button size="sm" onClick={() => void openFile()}>
          Open file
        </Button>
        <Button
          size="sm"
          aria-expanded={shown}
          aria-controls={shown ? log : undefined}
          onClick={() => setShown(!shown)}
        >
          {shown ? 'Hide' : 'Show'}
        </Button>
      </SettingRow>
      {shown && (
        <div id={log} className="px-3.5 pb-3">
          <DebugLog bridge={bridge} />
        </div>
      )}
    </div>
  );
}

export function DebugLog({ bridge }: { bridge: Pick<LogBridge, 'debugLogTail'> }) {
  const { data, isError } = useQuery({
    queryKey: ['aion2', 'debug-log'],
    queryFn: () => bridge.debugLogTail(),
    refetchInterval: REFRESH_MS,
  });
  if (isError) {
    return (
      <p role="status" className="text-warning text-xs">
        Could not read the debug log. Try Open file.
      </p>
    );
  }
  if (!data) return <p className="text-muted text-xs">Loading debug log…</p>;
  return (
    <section
      // biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard can scroll it
      tabIndex={0}
      aria-label="Debug log, newest first"
      className="max-h-64 overflow-y-auto rounded-md bg-deep p-2.5"
    >
      <pre className="wrap-anywhere select-text whitespace-pre-wrap font-mono text-[11px] text-muted leading-4">
        {data.lines.toReversed().join('\n') || 'No debug events yet.'}
      </pre>
    </section>
  );
}
