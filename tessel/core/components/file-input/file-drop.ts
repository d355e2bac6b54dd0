import {
  acceptTokens,
  essenceOf,
  type FileRules,
  isExtension,
  matchesType,
} from '../../foundation/forms/files';
import { on } from '../../foundation/kernel/events';
import type { Cleanup } from '../../foundation/kernel/types';
import { isBrowser } from '../../foundation/platform/env';
import type { DragStatus } from './file-input-api';

/** What extensions stand for while files are dragged, as their names are told only at the drop. */
const typesOfExtensions: Record<string, string[]> = {
  '.pdf': ['application/pdf'],
  '.png': ['image/png'],
  '.jpg': ['image/jpeg'],
  '.jpeg': ['image/jpeg'],
  '.gif': ['image/gif'],
  '.webp': ['image/webp'],
  '.svg': ['image/svg+xml'],
  '.txt': ['text/plain'],
  '.md': ['text/markdown', 'text/x-markdown'],
  '.csv': ['text/csv', 'application/vnd.ms-excel'],
  '.json': ['application/json'],
  '.zip': ['application/zip', 'application/x-zip-compressed'],
  '.mp4': ['video/mp4'],
  '.mp3': ['audio/mpeg'],
};

/** Whether a type may be taken; nothing while only the file's name could tell. */
function acceptsType(type: string, accept: readonly string[]): boolean | undefined {
  if (accept.length === 0) return true;
  const essence = essenceOf(type);
  if (!essence) return undefined;
  const isMatch = accept.some((token) =>
    isExtension(token) ? typesOfExtensions[token]?.includes(essence) : matchesType(token, essence),
  );
  if (isMatch) return true;
  return accept.some((token) => isExtension(token) && !typesOfExtensions[token])
    ? undefined
    : false;
}

export function dragStatus(
  types: readonly string[],
  { accept, limit }: Pick<FileRules, 'accept' | 'limit'>,
): DragStatus {
  const tokens = acceptTokens(accept);
  const isRefused = types.some((type) => acceptsType(type, tokens) === false);
  return types.length > limit || isRefused ? 'reject' : 'accept';
}

/** Whether something that is part of the page is being dragged, such as a picture. */
let isPageDrag = false;

/** Events that a drop zone has taken. */
const claimed = new WeakSet<Event>();

export function claim(event: Event) {
  claimed.add(event);
  event.preventDefault();
}

export function isClaimed(event: Event) {
  return claimed.has(event);
}

function fileItems(transfer: DataTransfer | null) {
  return [...(transfer?.items ?? [])].filter(({ kind }) => kind === 'file');
}

export function carriesFiles({ dataTransfer }: DragEvent): boolean {
  if (isPageDrag || !dataTransfer) return false;
  const { types } = dataTransfer;
  return (
    types.includes('Files') ||
    types.includes('application/x-moz-file') ||
    fileItems(dataTransfer).length > 0
  );
}

export function draggedTypes(transfer: DataTransfer | null): string[] {
  return fileItems(transfer).map(({ type }) => type);
}

export function pastedFiles({ clipboardData }: ClipboardEvent): File[] {
  const files = [...(clipboardData?.files ?? [])];
  if (files.length > 0) return files;
  return fileItems(clipboardData).flatMap((item) => item.getAsFile() ?? []);
}

export function isOverFileInput({ target }: Event) {
  return target instanceof Element && target.matches('input[type="file"]');
}

let guards = 0;
let stopGuarding: Cleanup | undefined;

function guardPage(): Cleanup {
  const isStray = (event: DragEvent) =>
    carriesFiles(event) && !isClaimed(event) && !isOverFileInput(event);
  const pageDrags = (is: boolean) => () => {
    isPageDrag = is;
  };
  const stops = [
    on(window, 'dragstart', pageDrags(true), true),
    // What leaves the page while it is dragged gets no "dragend". The pointer rests during a drag.
    ...(['dragend', 'pointermove', 'pointerdown'] as const).map((end) =>
      on(window, end, pageDrags(false), { capture: true, passive: true }),
    ),
    on(window, 'dragover', (event) => {
      if (!isStray(event)) return;
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
    }),
    on(window, 'drop', (event) => {
      if (isStray(event)) event.preventDefault();
      isPageDrag = false;
    }),
  ];
  return () => {
    isPageDrag = false;
    for (const stop of stops) stop();
  };
}

/** Keeps files that miss a drop zone from replacing the page. */
export function guardFileDrops(): Cleanup {
  if (!isBrowser) return () => {};
  guards += 1;
  stopGuarding ??= guardPage();
  let released = false;
  return () => {
    if (released) return;
    released = true;
    guards -= 1;
    if (guards > 0) return;
    stopGuarding?.();
    stopGuarding = undefined;
  };
}

/** Tells when a drag comes into an area and leaves it, whatever it crosses inside. */
export function createDragTracker(onChange: (inside: boolean) => void) {
  const entered = new Set<EventTarget>();
  return {
    enter({ target }: Event) {
      if (!target) return;
      entered.add(target);
      if (entered.size === 1) onChange(true);
    },
    leave({ target }: Event) {
      if (!target || !entered.delete(target)) return;
      for (const el of entered) if (!(el as Node).isConnected) entered.delete(el);
      if (entered.size === 0) onChange(false);
    },
    reset() {
      if (entered.size === 0) return;
      entered.clear();
      onChange(false);
    },
  };
}

const SYSTEM_FILES = new Set(['.DS_Store', 'Thumbs.db', 'desktop.ini']);

const MOST_FILES = 1000;

function readBatch(reader: FileSystemDirectoryReader) {
  return new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject));
}

function readFile(entry: FileSystemFileEntry) {
  return new Promise<File>((resolve, reject) => entry.file(resolve, reject));
}

/** The files of dropped entries and all folders in them, without those that systems leave behind. */
export async function readEntries(
  entries: readonly FileSystemEntry[],
  limit = MOST_FILES,
): Promise<File[]> {
  const files: File[] = [];

  async function visit(entry: FileSystemEntry): Promise<void> {
    if (files.length >= limit) return;
    if (entry.isFile) {
      const name = entry.fullPath.split('/').at(-1) ?? '';
      if (!SYSTEM_FILES.has(name)) files.push(await readFile(entry as FileSystemFileEntry));
      return;
    }
    const reader = (entry as FileSystemDirectoryEntry).createReader();
    while (files.length < limit) {
      const batch = await readBatch(reader);
      if (batch.length === 0) return;
      for (const child of batch) await visit(child);
    }
  }

  for (const entry of entries) {
    // What can't be read doesn't take the rest with it.
    await visit(entry).catch(() => {});
  }
  return files;
}

/** The files of a drop; a promise when there are folders to read. */
export function droppedFiles(transfer: DataTransfer): File[] | Promise<File[]> {
  // Both are gone once the drop event is over.
  const items = fileItems(transfer).map((item) => {
    const entry = item.webkitGetAsEntry?.() ?? null;
    return { entry, file: entry ? null : item.getAsFile() };
  });
  if (!items.some(({ entry }) => entry?.isDirectory)) return [...transfer.files];
  const loose = items.flatMap(({ file }) => file ?? []);
  const entries = items.flatMap(({ entry }) => entry ?? []);
  return readEntries(entries).then((files) => [...loose, ...files]);
}
