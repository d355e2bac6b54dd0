import { useState } from 'react';
import {
  FileInput,
  FileInputDropzone,
  FileInputTrigger,
  type FileRejection,
} from 'tessel/bindings/file-input';

export const title = 'File input';

export default function FileInputDemo() {
  const [files, setFiles] = useState<File[]>([]);
  const [rejected, setRejected] = useState<FileRejection[]>([]);
  return (
    <FileInput
      accept={['image/png', 'image/jpeg']}
      maxSize={1_000_000}
      multiple
      maxFiles={3}
      value={files}
      onValueChange={setFiles}
      onReject={setRejected}
      className="grid max-w-sm gap-2"
    >
      <FileInputDropzone
        pasteTarget="document"
        className="rounded border border-line border-dashed p-6 text-center data-drag-accept:border-accent data-drag-reject:border-red-400"
      >
        Drop or paste up to three pictures, or{' '}
        <FileInputTrigger className="cursor-pointer text-white underline">
          choose them
        </FileInputTrigger>
      </FileInputDropzone>
      <ul>
        {files.map((file) => (
          <li key={file.name}>{file.name}</li>
        ))}
        {rejected.map(({ file, reasons }) => (
          <li key={file.name} className="text-red-300">
            {file.name}: {reasons.join(', ')}
          </li>
        ))}
      </ul>
    </FileInput>
  );
}
