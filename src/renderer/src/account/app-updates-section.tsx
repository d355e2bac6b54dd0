import { Download, FlaskConical } from 'lucide-react';
import { useAppUpdate } from '../player/use-app-update';
import { useNightlyAccess } from '../player/use-nightly-access';
import { ContentRow } from '../ui/content-row';
import { Button } from '../ui/flat/button';
import { ProgressBar } from '../ui/progress-bar';
import { Section } from '../ui/section';
import { Switch } from '../ui/switch';
import { appUpdateSummary } from './app-update-summary';
import { ActionLine, OptionRow } from './option-row';

const CHECK_CAPTIONS: Record<string, string> = {
  checking: 'Checking…',
  downloading: 'Downloading…',
};

export function AppUpdatesSection({ version }: { version: string | null }) {
  const { state, check, install } = useAppUpdate();
  const ready = state?.status === 'ready';
  const busyCaption = state && CHECK_CAPTIONS[state.status];
  return (
    <Section title="App updates">
      <ContentRow
        icon={<Download className="size-4.5" />}
        tone={ready ? 'primary' : 'neutral'}
        title={version ? `Brevane ${version}` : 'Brevane'}
        detail={appUpdateSummary(state)}
      >
        {state?.status === 'downloading' && state.percent !== null && (
          <ProgressBar label={`Downloading ${state.version}`} percent={state.percent} />
        )}
      </ContentRow>
      {state?.status !== 'unavailable' && (
        <ActionLine
          hint={
            state?.status === 'failed'
              ? state.message
              : 'Updates download in the background and install when Brevane restarts.'
          }
        >
          {ready && (
            <Button size="sm" variant="primary" onClick={() => void install().catch(() => {})}>
              Restart to update
            </Button>
          )}
          {state && !ready && (
            <Button
              size="sm"
              disabled={Boolean(busyCaption)}
              onClick={() => void check().catch(() => {})}
            >
              {busyCaption ?? 'Check for updates'}
            </Button>
          )}
        </ActionLine>
      )}
      <NightlyAccessRow />
    </Section>
  );
}

export function NightlyAccessRow() {
  const { enabled, refused, choose } = useNightlyAccess();
  return (
    <OptionRow
      icon={<FlaskConical className="size-4.5" />}
      title="Nightly access"
      detail="Get our unstable releases before everyone else. Expect rough edges and more frequent restarts. Turning it off keeps the build you have until the next stable release passes it."
      warning={refused && 'Could not change nightly access. Try again.'}
    >
      {enabled !== undefined && (
        <Switch label="Nightly access" checked={enabled} onChange={choose} />
      )}
    </OptionRow>
  );
}
