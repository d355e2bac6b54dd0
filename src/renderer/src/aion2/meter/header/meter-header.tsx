import { type ReactNode, useCallback, useState } from 'react';
import { HeaderFitContext } from './header-fit-context';
import {
  FULL_HEADER,
  followHeaderRoom,
  followTitleBand,
  type HeaderFit,
  nextHeaderFit,
} from './header-room';

function sameFit(one: HeaderFit, other: HeaderFit) {
  return (
    one.fit === other.fit &&
    one.fullNeed === other.fullNeed &&
    one.narrowContent === other.narrowContent
  );
}

/**
 * A meter's controls at the left, the buttons of its window at the right. Whatever the meter below it
 * shows, the header stays the same one, so that its buttons can tell what has come of a press.
 */
export function MeterHeader({ controls, chrome }: { controls?: ReactNode; chrome?: ReactNode }) {
  const [{ fit }, setFit] = useState(FULL_HEADER);

  const attach = useCallback((row: HTMLDivElement) => {
    const stopFitting = followHeaderRoom((measurement) =>
      setFit((current) => {
        const next = nextHeaderFit(current, measurement);
        return sameFit(current, next) ? current : next;
      }),
    )(row);
    const stopMeasuring = followTitleBand(row);
    return () => {
      stopFitting?.();
      stopMeasuring?.();
    };
  }, []);

  return (
    <HeaderFitContext value={fit}>
      <div
        ref={attach}
        data-meter-header=""
        data-header-fit={fit}
        className="flex h-6 items-center gap-[3px] overflow-hidden group-has-data-quiet/meter:not-meter-hovered:hidden"
      >
        <div
          data-header-controls=""
          className={`flex items-center gap-[3px] ${fit === 'full' ? 'shrink-0' : 'min-w-0'}`}
        >
          {controls}
        </div>
        {chrome && (
          <div data-header-chrome="" className="ml-auto flex shrink-0 items-center">
            {chrome}
          </div>
        )}
      </div>
    </HeaderFitContext>
  );
}
