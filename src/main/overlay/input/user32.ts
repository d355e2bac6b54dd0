import { windowsLibrary, windowsOnly } from '@/main/system/windows-library';

/** A window of Windows, as a plain number. */
export type WindowHandle = number;

/** What the overlay calls in the system library for windows. Lists are filled by the call. */
export interface User32 {
  GetForegroundWindow(): WindowHandle;
  SetForegroundWindow(window: WindowHandle): number;
  GetWindowThreadProcessId(window: WindowHandle, processId: Uint32Array): number;
  /** Fills in left, top, right and bottom. */
  GetWindowRect(window: WindowHandle, edges: Int32Array): number;
  SetWindowPos(
    window: WindowHandle,
    insertAfter: WindowHandle,
    x: number,
    y: number,
    width: number,
    height: number,
    flags: number,
  ): number;
  FindWindowExW(
    parent: WindowHandle,
    childAfter: WindowHandle,
    className: string | null,
    windowName: string | null,
  ): WindowHandle;
  /** A minimised window counts as well. */
  IsWindowVisible(window: WindowHandle): number;
  /** Whether it is minimised. */
  IsIconic(window: WindowHandle): number;
  /** Whether programs with fewer rights may send this process a message. */
  ChangeWindowMessageFilter(message: number, action: number): number;
}

export const windowsUser32 = windowsOnly(
  () =>
    windowsLibrary<User32>('user32.dll', {
      GetForegroundWindow: ['uintptr_t', []],
      SetForegroundWindow: ['int32_t', ['uintptr_t']],
      GetWindowThreadProcessId: ['uint32_t', ['uintptr_t', 'uint32_t *']],
      GetWindowRect: ['int32_t', ['uintptr_t', 'int32_t *']],
      SetWindowPos: [
        'int32_t',
        ['uintptr_t', 'uintptr_t', 'int32_t', 'int32_t', 'int32_t', 'int32_t', 'uint32_t'],
      ],
      FindWindowExW: ['uintptr_t', ['uintptr_t', 'uintptr_t', 'str16', 'str16']],
      IsWindowVisible: ['int32_t', ['uintptr_t']],
      IsIconic: ['int32_t', ['uintptr_t']],
      ChangeWindowMessageFilter: ['int32_t', ['uint32_t', 'uint32_t']],
    }),
  '[overlay] Windows foreground observation unavailable',
);
