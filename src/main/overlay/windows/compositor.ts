import { app } from 'electron';

/**
 * Whether this is a Wayland session: there the compositor alone decides where windows go, and no
 * application can listen for keys outside its own windows.
 */
export function compositorPlacesWindows(): boolean {
  if (process.platform !== 'linux') return false;
  const { ELECTRON_OZONE_PLATFORM_HINT: hint, WAYLAND_DISPLAY: display } = process.env;
  const backend = app.commandLine.getSwitchValue('ozone-platform') || hint;
  if (backend === 'x11') return false;
  return backend === 'wayland' || !!display;
}
