import { useMemo } from 'react';
import { getLocale } from '@/lib/locale';
import type { OwnResources as Resources } from '@/shared/fights/aion2-meter-status';
import { cn } from '../../../ui/cn';
import { Tip } from '../../../ui/flat/tooltip';
import odyle from '../../resource-icons/odyle.svg';
import shugoKey from '../../resource-icons/shugo-key.svg';
import { followResourcesRoom, type ResourceStrip, resourceStrip } from './resource-strip';

/** Parts stand next to each other without a gap: their widths add up to the strip's. */
const PART = 'shrink-0 items-center gap-1 whitespace-nowrap';

const SHOWN = {
  keys: 'hidden in-data-[fit=full]:inline-flex',
  base: 'hidden in-data-[fit=base]:inline-flex in-data-[fit=energy]:inline-flex in-data-[fit=full]:inline-flex',
  charged: 'hidden in-data-[fit=energy]:inline-flex in-data-[fit=full]:inline-flex',
};

const EXTRA = 'text-[#c4e5ff]';

function Icon({ src }: { src: string }) {
  return <img src={src} alt="" className="size-3" draggable={false} />;
}

export function ResourceParts({ strip, measured }: { strip: ResourceStrip; measured: boolean }) {
  const { keys, energy } = strip;
  const look = (part: keyof typeof SHOWN) => cn(PART, measured ? 'inline-flex' : SHOWN[part]);
  const tip = (title: string) => (measured ? null : title);
  return (
    <>
      {keys && (
        <Tip content={tip(keys.title)}>
          <span data-part="keys" className={cn(look('keys'), 'pr-2.5')}>
            <Icon src={shugoKey} />
            <span className="sr-only">Shugo Festival keys </span>
            <b className="font-semibold text-foreground">{keys.count}</b>
            {keys.bonus && <span className={EXTRA}>{keys.bonus}</span>}
          </span>
        </Tip>
      )}
      {energy && (
        <Tip content={tip(energy.title)}>
          <span data-part="base" className={look('base')}>
            <Icon src={odyle} />
            <span className="sr-only">Odyle energy </span>
            <b className="font-semibold text-foreground">{energy.base}</b>
          </span>
        </Tip>
      )}
      {energy?.charged && (
        <Tip content={tip(energy.title)}>
          <span data-part="charged" className={cn(look('charged'), EXTRA, 'pl-1')}>
            {energy.charged}
          </span>
        </Tip>
      )}
    </>
  );
}

interface OwnResourcesProps {
  resources: Resources | null;
  /** The game is about to tell them. */
  awaited?: boolean;
}

/** What the character can still spend, in one line that gives up parts rather than wrap. */
export function OwnResources({ resources, awaited = false }: OwnResourcesProps) {
  const strip = useMemo(() => {
    const readTime = resources ? new Date(resources.readAt).toLocaleTimeString(getLocale()) : '';
    return resourceStrip(resources, readTime, awaited);
  }, [resources, awaited]);
  if (!strip) return null;
  return (
    <div
      ref={followResourcesRoom}
      data-own-resources=""
      className="relative flex min-w-0 flex-1 items-center overflow-hidden tabular-nums"
    >
      <div
        data-measured=""
        aria-hidden
        className="pointer-events-none invisible absolute left-0 flex w-max"
      >
        <ResourceParts strip={strip} measured />
      </div>
      <ResourceParts strip={strip} measured={false} />
    </div>
  );
}
