import { useQuery } from '@tanstack/react-query';
import { wowcharactersheet_renderalt4 } from 'generated/messages';
import { useState } from 'react';
import { measureRenderBounds, renderPlacement } from '@/lib/wow-forever/render-bounds';
import type { WowSheet } from '../../backend/functions/wow-sheet';

const percent = (share: number) => `${share * 100}%`;

/** The character as it stands in the game, between its items. */
export function CharacterStage({ sheet: { name, render } }: { sheet: WowSheet }) {
  const [failed, setFailed] = useState<string | null>(null);
  const { data: bounds } = useQuery({
    queryKey: ['wow-render-bounds', render],
    queryFn: () => measureRenderBounds(render ?? ''),
    enabled: !!render,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
    retry: false,
  });
  const { top, height } = renderPlacement(bounds);
  return (
    <div className="relative size-full">
      {render && render !== failed && (
        <img
          src={render}
          alt={wowcharactersheet_renderalt4({ name })}
          draggable={false}
          className="pointer-events-none absolute left-1/2 w-auto max-w-none -translate-x-1/2 select-none"
          style={{ top: percent(top), height: percent(height) }}
          onError={() => setFailed(render)}
        />
      )}
    </div>
  );
}
