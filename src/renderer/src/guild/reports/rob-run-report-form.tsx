import { Check, ScanText } from 'lucide-react';
import { Checkbox, CheckboxIndicator } from 'tessel/bindings/checkbox';
import { FileInput, FileInputDropzone, FileInputTrigger } from 'tessel/bindings/file-input';
import { clanReports } from '../../backend/functions/clan-reports';
import { useAnswer } from '../../backend/use-answer';
import { cn } from '../../ui/cn';
import { Failure } from '../../ui/failure';
import { Button, SIZE_CLASS, VARIANT_CLASS } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { useOpening } from '../../ui/hooks/use-opening';
import { LiveText } from '../../ui/live-text';
import { Panel, Section, SectionHeader } from '../../ui/section';
import { RobRunCaptureStatus } from './rob-run-capture-notice';
import { MAX_SCREENSHOT_BYTES } from './rob-run-image-size';
import { REGIONS } from './rob-run-report';
import { ReportField, ReportResults, ReportSelect } from './rob-run-report-fields';
import { MAX_RESULTS, useReportDraft } from './use-report-draft';
import type { RobRunCaptureHandoff } from './use-rob-run-capture';

type ReportFormProps = {
  guildId: string;
  guildName: string;
  hasDiscordChannel: boolean;
  capture: RobRunCaptureHandoff;
};

type Draft = ReturnType<typeof useReportDraft>;

/** Turns screenshots, or what is typed, into reviewed results and publishes them. */
export function RobRunReportForm({
  guildId,
  guildName,
  hasDiscordChannel,
  capture,
}: ReportFormProps) {
  const defaults = useAnswer(clanReports.defaults, { guildId });
  const choosesRegion = defaults.known ? defaults.value.region === null : defaults.failed;
  const draft = useReportDraft({ guildId, hasDiscordChannel, choosesRegion, capture });
  const followsScreenshot = draft.results.some(({ screenshotDay }) => screenshotDay !== null);
  return (
    <form
      aria-label="Clan results"
      noValidate
      className="@container/form flex flex-col gap-6"
      onSubmit={(event) => {
        event.preventDefault();
        draft.saveReport();
      }}
    >
      {draft.isEmpty && (
        <Section title="Report clan results">
          <ScreenshotImport guildName={guildName} capture={capture} draft={draft} />
        </Section>
      )}
      {(choosesRegion || followsScreenshot) && (
        <fieldset
          disabled={draft.isBusy}
          className="flex min-w-0 flex-wrap items-end gap-x-4 gap-y-3"
        >
          {choosesRegion && (
            <>
              <ReportSelect
                label="Game region"
                className="w-48"
                items={REGIONS}
                value={draft.region}
                onChange={draft.setRegion}
              />
              <p className="flex min-h-9 items-center text-muted text-xs">
                Set the clan's region in guild settings to skip this.
              </p>
            </>
          )}
          {followsScreenshot && (
            <ReportField
              label="Screenshot date"
              className="w-48"
              type="date"
              value={draft.screenshotDate}
              onChange={(screenshotDate) => draft.change({ screenshotDate })}
            />
          )}
        </fieldset>
      )}
      <ResultsReview draft={draft} />
      <ReportFooter draft={draft} hasDiscordChannel={hasDiscordChannel} />
    </form>
  );
}

const NO_FILES: File[] = [];

function rejection(files: readonly { reasons: readonly string[] }[]) {
  return files.every(({ reasons }) => reasons.includes('too-many-files'))
    ? 'Only the first was read. Choose one screenshot at a time.'
    : 'Choose a PNG, JPEG or WebP under 12 MB.';
}

type ImportProps = Pick<ReportFormProps, 'guildName' | 'capture'> & { draft: Draft };

function ScreenshotImport({ guildName, capture, draft }: ImportProps) {
  return (
    <div className="flex flex-col gap-3 px-3.5 py-4 text-muted text-xs leading-5">
      <RobRunCaptureStatus state={capture.state} />
      <p>
        To import clan results for {guildName}, use a screenshot of the English What's New feed.
        Screenshots stay on this device.
      </p>
      {capture.draft && (
        <Button
          size="sm"
          variant="primary"
          className="self-start"
          disabled={draft.isBusy}
          onClick={draft.openCapture}
        >
          Review captured results
        </Button>
      )}
      <FileInput
        role="group"
        aria-label="VUD ODO feed screenshot"
        accept="image/png,image/jpeg,image/webp"
        maxSize={MAX_SCREENSHOT_BYTES}
        value={NO_FILES}
        disabled={draft.isBusy}
        announcement={() => null}
        onValueChange={([file]) => file && void draft.readScreenshot(file)}
        onReject={(files) => draft.setError(rejection(files))}
      >
        <FileInputDropzone
          pasteTarget="document"
          className="flex flex-wrap items-center justify-center gap-x-3 gap-y-2 rounded-xl border border-input border-dashed px-4 py-6 transition-colors data-drag-accept:border-primary data-drag-accept:bg-accent/40"
        >
          <FileInputTrigger
            className={cn(
              'inline-flex items-center font-medium transition-colors disabled:opacity-50',
              VARIANT_CLASS.outline,
              SIZE_CLASS.sm,
            )}
          >
            <ScanText aria-hidden className="size-4" />
            Choose screenshot
          </FileInputTrigger>
          <span role="status">
            {draft.isReading ? 'Reading on this device…' : 'Or paste or drop an image here.'}
          </span>
        </FileInputDropzone>
      </FileInput>
      <Failure className="text-xs leading-5">{draft.error}</Failure>
    </div>
  );
}

function ResultsReview({ draft }: { draft: Draft }) {
  const { results, preview, previewShown, screenshotDate, isBusy } = draft;
  const shownPreview = previewShown ? preview : null;
  return (
    <section aria-label="Review results" className="flex flex-col gap-2.5">
      <SectionHeader
        title="Review results"
        action={
          <div className="flex gap-2">
            {preview && (
              <Button
                size="sm"
                variant="ghost"
                aria-expanded={previewShown}
                onClick={() => draft.change({ previewShown: !previewShown })}
              >
                {previewShown ? 'Hide screenshot' : 'Show screenshot'}
              </Button>
            )}
            <Button
              size="sm"
              disabled={isBusy || results.length >= MAX_RESULTS}
              onClick={draft.addResult}
            >
              Add result
            </Button>
          </div>
        }
      />
      {results.some(({ clockSource }) => clockSource !== null) && (
        <p className="text-muted text-xs leading-5">
          Compare each 24-hour time with the original clock beside it.
        </p>
      )}
      <div className="flex @min-[960px]/form:flex-row flex-col @min-[960px]/form:items-start gap-4">
        <div className="min-w-0 flex-1">
          {results.length > 0 ? (
            <ReportResults
              results={results}
              screenshotDate={screenshotDate}
              disabled={isBusy}
              onChange={draft.changeResult}
              onRemove={draft.removeResult}
            />
          ) : (
            <Panel>
              <p className="px-3.5 py-3 text-muted text-xs leading-5">
                {preview
                  ? 'Add a result manually or clear the draft to import another screenshot.'
                  : 'Add a result manually or import a screenshot.'}
              </p>
            </Panel>
          )}
        </div>
        {shownPreview && <SourceScreenshot preview={shownPreview} />}
      </div>
    </section>
  );
}

const PREVIEW_TEXT = "What's New feed used for these results";

function SourceScreenshot({ preview }: { preview: string }) {
  const dialog = useOpening<'full'>();
  return (
    <figure className="bv-card @min-[1280px]/form:w-[28rem] @min-[960px]/form:w-64 shrink-0 overflow-hidden rounded-2xl">
      <figcaption className="flex items-center justify-between gap-3 px-3.5 py-2 text-xs">
        Source screenshot
      </figcaption>
      <img src={preview} alt={PREVIEW_TEXT} className="max-h-80 w-full object-contain" />
      <div className="flex justify-center p-2">
        <Button size="sm" variant="ghost" onClick={() => dialog.open('full')}>
          View full screenshot
        </Button>
      </div>
      {dialog.opened && (
        <Dialog title="Source screenshot" size="lg" onClose={dialog.close}>
          <img src={preview} alt={PREVIEW_TEXT} className="mx-auto" />
        </Dialog>
      )}
    </figure>
  );
}

const CONFIRMATIONS = {
  recap: 'Save reviewed results and queue a Discord recap.',
  history: 'Save reviewed results to clan history.',
};

function ReportFooter({ draft, hasDiscordChannel }: { draft: Draft; hasDiscordChannel: boolean }) {
  const { results, isEmpty, recapSelected, isSaving, isBusy } = draft;
  const hasResults = results.length > 0;
  const cannotSave = !hasResults || isBusy;
  const saveLabel = recapSelected ? 'Save and queue recap' : 'Save results';
  return (
    <footer
      className={cn(
        'flex flex-wrap items-center gap-x-3 gap-y-2 rounded-2xl px-3.5 py-3',
        // Sticky places keep off the page's padding, and this one belongs at its very edge.
        hasResults ? 'sticky -bottom-8 z-1 border border-input bg-raised shadow-panel' : 'bv-card',
      )}
    >
      <div className="min-w-56 flex-1 text-muted text-xs leading-5">
        {!isEmpty && <Failure className="text-xs leading-5">{draft.error}</Failure>}
        <LiveText className="text-success-text">{draft.message}</LiveText>
        {hasDiscordChannel ? (
          // biome-ignore lint/a11y/noLabelWithoutControl: the control is the label's child
          <label
            className={cn('relative flex w-fit items-center gap-2', cannotSave && 'opacity-50')}
          >
            <Checkbox
              className="flex size-4 shrink-0 items-center justify-center rounded border border-faint bg-control data-checked:border-primary data-checked:bg-primary data-checked:text-primary-foreground"
              disabled={cannotSave}
              checked={draft.wantsRecap}
              onCheckedChange={(checked) => draft.change({ wantsRecap: checked === true })}
            >
              <CheckboxIndicator>
                <Check aria-hidden className="size-3" strokeWidth={3} />
              </CheckboxIndicator>
            </Checkbox>
            Also send a Discord recap
          </label>
        ) : (
          <p>Set a VUD ODO conflicts channel in Discord settings to send recaps.</p>
        )}
      </div>
      {!isEmpty && (
        <Button variant="ghost" disabled={isBusy} onClick={draft.clear}>
          Clear draft
        </Button>
      )}
      <Button
        type="submit"
        variant="primary"
        data-agent-confirm={recapSelected ? CONFIRMATIONS.recap : CONFIRMATIONS.history}
        disabled={cannotSave}
      >
        {isSaving ? 'Saving…' : saveLabel}
      </Button>
    </footer>
  );
}
