import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import { pushedStore } from '../ui/hooks/pushed-store';
import { useStore } from '../ui/hooks/use-store';
import { GuideBoard } from './guide-board';

const preview = pushedStore<GuideDrawing | null>(
  () => window.bvOverlay.guidePreview(),
  (listener) => window.bvOverlay.onGuidePreview(listener),
);

/** A drawing that the main window tries out on the screen. */
export function GuideStage() {
  const drawing = useStore(preview);
  if (!drawing?.visible) return null;
  const { x: left, y: top, width, height } = drawing.calibration;
  return (
    <div className="pointer-events-none fixed" style={{ left, top, width, height }}>
      <GuideBoard drawing={drawing} />
    </div>
  );
}
