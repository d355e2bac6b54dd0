import type { RefObject } from 'react';
import { VantorTour } from './app-tour';
import { FirstRunTour, type useAppTour } from './use-app-tour';

type WorkspaceTourProps = {
  tour: ReturnType<typeof useAppTour>;
  workspace: RefObject<HTMLElement | null>;
  /** There is something to show: the automatic tour waits for it. */
  loaded: boolean;
  gameSlug: string | null;
};

export function WorkspaceTour({ tour, workspace, loaded, gameSlug }: WorkspaceTourProps) {
  return (
    <>
      {loaded && tour.due && <FirstRunTour onStart={tour.startFirstRunTour} />}
      {tour.open && (
        <VantorTour workspace={workspace} gameSlug={gameSlug} onClose={tour.closeTour} />
      )}
    </>
  );
}
