import { windowsLibrary } from './windows-library';

interface Kernel32 {
  /** Answers a handle, or -1. */
  CreateFileW(
    path: string,
    access: number,
    sharing: number,
    security: number,
    disposition: number,
    flags: number,
    template: number,
  ): number;
  CloseHandle(handle: number): number;
}

const GENERIC_READ = 0x80000000;
const FILE_SHARE_READ = 1;
const OPEN_EXISTING = 3;

/**
 * Lets nobody on Windows change, rename or delete a file until the returned function is called: it
 * can only be read and run. Files that Node opens are open to everybody else.
 */
export function heldFile(path: string): () => void {
  const { CreateFileW, CloseHandle } = windowsLibrary<Kernel32>('kernel32.dll', {
    CreateFileW: [
      'intptr_t',
      ['str16', 'uint32_t', 'uint32_t', 'uintptr_t', 'uint32_t', 'uint32_t', 'uintptr_t'],
    ],
    CloseHandle: ['int32_t', ['intptr_t']],
  });
  const handle = CreateFileW(path, GENERIC_READ, FILE_SHARE_READ, 0, OPEN_EXISTING, 0, 0);
  if (handle === -1) throw new Error('The file is in use.');
  return () => void CloseHandle(handle);
}
