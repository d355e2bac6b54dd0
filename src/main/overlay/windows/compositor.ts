import { app } from 'electron';

/**
 * Whether this is a Wayland session: there the compositor alone decides where windows go, and no
 * application can listen for keys outside its own windows. The shell sets the switch by itself.
 */
export function compositorPlacesWindows(): boolean {
  return (
    process.platform === 'linux' && app.commandLine.getSwitchValue('ozone-platform') === 'wayland'
  );
}
