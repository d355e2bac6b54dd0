import { useEffect, useState, useSyncExternalStore } from 'react';
import { backendClient } from './page-clients';

/** The client connects again by itself, mostly before anybody notices. */
const GAP_MS = 3000;

const isConnected = () => backendClient.connectionState().isWebSocketConnected;

/** Whether what is waited for can't come, since there is no connection. It comes when that is back. */
export function useOffline(waiting: boolean): boolean {
  const [offline, setOffline] = useState(false);
  useEffect(() => {
    if (!waiting) return;
    let timer: ReturnType<typeof setTimeout>;
    function update({ isWebSocketConnected } = backendClient.connectionState()) {
      clearTimeout(timer);
      if (isWebSocketConnected) setOffline(false);
      // The client tells nobody when it closes the connection itself, to wait for a new token.
      timer = setTimeout(isWebSocketConnected ? update : () => setOffline(true), GAP_MS);
    }
    update();
    const stop = backendClient.subscribeToConnectionState(update);
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [waiting]);
  // It may have come back since something was last waited for.
  return waiting && offline && !isConnected();
}

const subscribe = (listener: () => void) => backendClient.subscribeToConnectionState(listener);

/** Whether an order would go out now. What nobody asked for can wait until it does. */
export function useConnected(): boolean {
  return useSyncExternalStore(subscribe, isConnected);
}
