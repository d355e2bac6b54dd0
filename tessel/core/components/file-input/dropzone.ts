/*
 * Turns an element, or the whole window, into a place that takes files by drop or paste and hands
 * them to `addFiles`. Listeners for both scopes are bound at once, and `zone.props.target` is read
 * at each event to tell which of them acts. Claiming an event marks it as taken, so that another
 * zone or the page guard doesn't handle it again.
 */
import { isDisabled } from '../../foundation/forms/form';
import { on } from '../../foundation/kernel/events';
import type { Cleanup, Part } from '../../foundation/kernel/types';
import {
  carriesFiles,
  claim,
  createDragTracker,
  draggedTypes,
  dragStatus,
  droppedFiles,
  guardFileDrops,
  isClaimed,
  isOverFileInput,
  pastedFiles,
} from './file-drop';
import type { DragStatus, FileInputApi, FileInputState } from './file-input-api';

type PasteTarget = string | Element | null | undefined;

export interface DropzoneSlotProps {
  /** With "document", files may be dropped anywhere in the window. */
  target?: string;
  /** Where pasted files are taken besides the zone itself. */
  pasteTarget?: PasteTarget | (() => PasteTarget);
  id?: string;
}

type Zone = Pick<
  Part<FileInputState, FileInputApi, DropzoneSlotProps>,
  'key' | 'store' | 'api' | 'props'
>;

/**
 * A function is called anew at each paste, so it may answer with an element that came later. A
 * selector without a match, null or undefined takes nothing.
 */
function takesPaste({ pasteTarget }: DropzoneSlotProps, event: ClipboardEvent, doc: Document) {
  const given = typeof pasteTarget === 'function' ? pasteTarget() : pasteTarget;
  if (given === 'document') return true;
  const el = typeof given === 'string' ? doc.querySelector(given) : given;
  return !!el && el.contains(event.target as Node | null);
}

/** Lets files be dropped on an element or the whole window, and be pasted. */
export function bindDropzone(el: HTMLElement, zone: Zone): Cleanup {
  const { key, store, api } = zone;
  const { internal } = api;
  const doc = el.ownerDocument;
  const isOff = () => isDisabled(store.get());
  const isWindowZone = () => zone.props.target === 'document';

  // `droppedFiles` must run within the drop event, as the transfer is emptied afterwards. For
  // folders it answers a promise, so `addFiles` may run later and checks the disabled state again
  // itself.
  function take(event: DragEvent) {
    const { dataTransfer } = event;
    if (isOff() || !dataTransfer) return;
    const add = (files: File[]) => api.addFiles(files, { reason: 'drop', event });
    const files = droppedFiles(dataTransfer);
    if (Array.isArray(files)) add(files);
    else files.then(add);
  }

  // A paste inside the zone can come here twice, first from the document's capturing listener and
  // then from the zone's own; the claim lets the files in once.
  function takePasted(event: ClipboardEvent) {
    if (isOff() || isClaimed(event)) return;
    const files = pastedFiles(event);
    if (files.length === 0) return;
    claim(event);
    api.addFiles(files, { reason: 'paste', event });
  }

  function track(area: HTMLElement | Window, isActive: () => boolean) {
    let status: DragStatus = 'accept';
    const tracker = createDragTracker((inside) => {
      internal.setDrag(key, inside && !isOff() ? status : undefined);
    });
    return [
      on(area, 'dragenter', (event) => {
        if (!isActive() || !carriesFiles(event)) return;
        status = dragStatus(draggedTypes(event.dataTransfer), internal.rules());
        tracker.enter(event);
      }),
      on(area, 'dragleave', tracker.leave),
      on(area, 'dragover', (event) => {
        // Without `preventDefault`, which `claim` calls, the browser would not allow a drop here.
        // A disabled zone still claims the event, so that no outer zone takes it.
        const isOurs = isActive() && carriesFiles(event) && !isClaimed(event);
        if (!isOurs || isOverFileInput(event)) return;
        claim(event);
        if (event.dataTransfer) event.dataTransfer.dropEffect = isOff() ? 'none' : 'copy';
      }),
      on(window, 'drop', tracker.reset, true),
    ];
  }

  // The guard comes first: its window listener sets the drop effect to 'none', and a window zone's
  // later listener then sets it to 'copy'.
  const stops = [
    guardFileDrops(),
    ...track(el, () => !isWindowZone()),
    ...track(window, isWindowZone),
    on(
      el,
      'drop',
      (event) => {
        // With zones nested, the innermost takes the drop and the outer ones return here.
        const inner = (event.target as Element).closest('[data-slot="file-input-dropzone"]');
        if (isWindowZone() || !carriesFiles(event) || inner !== el) return;
        claim(event);
        event.stopImmediatePropagation();
        take(event);
      },
      true,
    ),
    on(window, 'drop', (event) => {
      const isOurs = isWindowZone() && carriesFiles(event) && !isClaimed(event);
      if (!isOurs || isOverFileInput(event)) return;
      claim(event);
      take(event);
    }),
    on(el, 'paste', takePasted),
    on(
      doc,
      'paste',
      (event) => {
        if (takesPaste(zone.props, event as ClipboardEvent, doc)) {
          takePasted(event as ClipboardEvent);
        }
      },
      true,
    ),
  ];
  return () => {
    for (const stop of stops) stop();
    // A zone unbound in the middle of a drag must not stay in `drags`, or the input would go on
    // counting as dragged over.
    internal.setDrag(key, undefined);
  };
}
