import { useState } from 'react';
import { clanReports, type RobRunRegion } from '../../backend/functions/clan-reports';
import { useOrder } from '../../backend/use-order';
import { deviceDate } from './rob-run-feed';
import { ScreenshotImportError } from './rob-run-image-size';
import {
  publishedMessage,
  REPORT_ERROR_CODES,
  type RobRunResult,
  reviewedRows,
} from './rob-run-report';
import type { RobRunScreenshotReading } from './rob-run-screenshot';
import type { RobRunCaptureHandoff } from './use-rob-run-capture';

export const MAX_RESULTS = 10;

interface ReportDraft {
  results: RobRunResult[];
  /** The day that TODAY means on the screenshot. */
  screenshotDate: string;
  preview: string | null;
  previewShown: boolean;
  wantsRecap: boolean;
}

const emptyDraft = (screenshotDate = deviceDate()): ReportDraft => ({
  results: [],
  screenshotDate,
  preview: null,
  previewShown: false,
  wantsRecap: false,
});

function readDraft({ entries, preview }: RobRunScreenshotReading, date: string): ReportDraft {
  return {
    ...emptyDraft(date),
    results: entries.map((entry) => ({ ...entry, id: crypto.randomUUID(), date: null })),
    preview,
    previewShown: true,
  };
}

interface ReportDraftOptions {
  guildId: string;
  hasDiscordChannel: boolean;
  /** The guild has no region of its own. */
  choosesRegion: boolean;
  capture: RobRunCaptureHandoff;
}

/** The results on their way from a screenshot, or from memory, to the clan's history. */
export function useReportDraft(options: ReportDraftOptions) {
  const { guildId, hasDiscordChannel, choosesRegion, capture } = options;
  const [draft, setDraft] = useState(emptyDraft);
  const [region, setRegion] = useState<RobRunRegion | null>(null);
  const [isReading, setReading] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [message, setMessage] = useState<string | null>(null);
  /** The draft that could not be saved: with another one, its failure is old. */
  const [unsaved, setUnsaved] = useState<ReportDraft | null>(null);
  const { results, preview, screenshotDate } = draft;
  const save = useOrder(clanReports.publish, {
    about: `results of ${guildId}`,
    otherwise: "Couldn't save the results. Check the times, or try again.",
    speaking: REPORT_ERROR_CODES,
    form: { results, screenshotDate },
    onceDone: (answer) => setMessage(answer && publishedMessage(answer)),
    onDone: () => setDraft(emptyDraft()),
  });

  const isEmpty = results.length === 0 && preview === null;
  const recapSelected = hasDiscordChannel && draft.wantsRecap;
  const change = (fields: Partial<ReportDraft>) => setDraft((now) => ({ ...now, ...fields }));

  function forgetMessages() {
    setError(null);
    setMessage(null);
  }

  async function readScreenshot(file: File) {
    if (isReading || results.length > 0) return;
    forgetMessages();
    setDraft(emptyDraft());
    setReading(true);
    try {
      const { readRobRunScreenshot } = await import('./rob-run-screenshot');
      const reading = await readRobRunScreenshot(file);
      setDraft(({ screenshotDate: date }) => readDraft(reading, date));
      if (reading.entries.length === 0) {
        setError("No results found. Crop the image to What's New or add a result manually.");
      }
    } catch (cause) {
      setError(
        cause instanceof ScreenshotImportError
          ? cause.message
          : "Couldn't read that screenshot. Try a cropped image or add a result manually.",
      );
    }
    setReading(false);
  }

  function openCapture() {
    const { draft: captured, consume } = capture;
    if (!captured || isReading || !isEmpty) return;
    forgetMessages();
    setDraft(readDraft(captured, deviceDate(captured.capturedAt)));
    consume();
  }

  function addResult() {
    if (results.length >= MAX_RESULTS) return;
    forgetMessages();
    // The screen may have been open for days.
    const date = isEmpty ? deviceDate() : screenshotDate;
    const added: RobRunResult = {
      id: crypto.randomUUID(),
      kind: 'conflict_won',
      property: '',
      date,
      clock: '',
      clockSource: null,
      screenshotDay: null,
    };
    change({ screenshotDate: date, results: [...results, added] });
  }

  function saveReport() {
    forgetMessages();
    if (choosesRegion && !region) return setError('Choose the game region.');
    const reviewed = reviewedRows(results, screenshotDate);
    if ('problem' in reviewed) return setError(reviewed.problem);
    if (reviewed.rows.length === 0) return;
    setUnsaved(draft);
    void save.run({
      guildId,
      ...(choosesRegion && region && { region }),
      sendRecap: recapSelected,
      rows: reviewed.rows,
    });
  }

  const failure = draft === unsaved && save.failure;
  return {
    ...draft,
    isEmpty,
    recapSelected,
    region,
    isReading,
    isSaving: save.busy,
    isBusy: isReading || save.busy,
    error: error ?? (failure ? `${failure} Your draft is still here.` : null),
    message,
    change,
    setRegion,
    setError,
    readScreenshot,
    openCapture,
    addResult,
    changeResult: (id: string, fields: Partial<RobRunResult>) =>
      change({
        results: results.map((result) => (result.id === id ? { ...result, ...fields } : result)),
      }),
    removeResult: (id: string) => change({ results: results.filter((result) => result.id !== id) }),
    clear() {
      setDraft(emptyDraft());
      forgetMessages();
    },
    saveReport,
  };
}
