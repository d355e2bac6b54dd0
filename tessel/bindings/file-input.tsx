import type { DropzoneSlotProps } from 'tessel/core/components/file-input/dropzone';
import { fileInput, fileInputOutsideState } from 'tessel/core/components/file-input/file-input';
import type { FileInputOptions } from 'tessel/core/components/file-input/file-input-api';
import { Connected } from './connected';
import { useControllerEntry } from './controller-target';
import { createParts, type PartProps } from './create-parts';
import { controlRender, useFieldControl } from './field-context';
import { followedBy } from './followed-by';
import { usePart } from './part';
import { useHandle } from './primitive';
import { renderElement } from './render-element';

export type { FileRejection } from 'tessel/core/foundation/forms/files';

const parts = createParts(fileInput, { root: 'div', trigger: 'button', dropzone: 'div' });

/** The native input that opens the system's chooser and that forms know. */
function NativeInput({ controller }: { controller: object | undefined }) {
  const handle = useHandle(fileInput);
  useControllerEntry(controller, handle);
  return usePart(handle, 'input', undefined, undefined, 'input');
}

export type FileInputProps = PartProps<'div', FileInputOptions>;

export function FileInput({ name, disabled, children, ...props }: FileInputProps) {
  const field = useFieldControl();
  return (
    <parts.Root {...props} name={name ?? field?.name} disabled={disabled || field?.disabled}>
      {followedBy(children, <NativeInput controller={props.controller} />)}
    </parts.Root>
  );
}

export type FileInputTriggerProps = PartProps<'button'> & {
  /** Joins the file input with this controller, which may be elsewhere. */
  controller?: object;
};

export function FileInputTrigger({ controller, render, ...props }: FileInputTriggerProps) {
  const joined = controlRender(useFieldControl(), 'button', render);
  return (
    <Connected
      primitive={fileInput}
      controller={controller}
      fallback={() =>
        renderElement('button', { type: 'button', ...props }, joined, fileInputOutsideState)
      }
    >
      <parts.Trigger {...props} render={joined} />
    </Connected>
  );
}

export type FileInputDropzoneProps = PartProps<'div', DropzoneSlotProps>;

export const FileInputDropzone = parts.Dropzone;
