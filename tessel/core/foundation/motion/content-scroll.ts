import { handoff } from './handoff';
import {
  type ContentScroll,
  initialState,
  largestExtent,
  type MachineEffect,
  stay,
} from './machine';

/** Lets one vertical gesture open the sheet, then scroll its content, and the other way around. */
export const contentScroll: ContentScroll = {
  claim({ extent, restingIndex }, { scroll, y }, towardMore, config) {
    if (!scroll) return undefined;
    const taker = handoff({
      towardMore,
      scrollAtStart: scroll.atStart,
      atLargest: extent >= largestExtent(config) - 0.5,
      expandOnScroll: config.expandOnScroll,
    });
    return taker === 'scroll' ? { phase: 'scrolling', extent, restingIndex, lastY: y } : undefined;
  },

  move(state, { scroll, y }) {
    if (y <= state.lastY || !scroll?.atStart) return stay({ ...state, lastY: y });
    const { extent, restingIndex } = state;
    return stay({
      phase: 'dragging',
      extent,
      restingIndex,
      anchorY: y,
      anchorExtent: extent,
      lastY: y,
      isScrollingContent: false,
    });
  },

  drag(state, { scroll, y }, delta, fingerExtent, config) {
    if (!scroll) return undefined;
    const hasRoom = delta > 0 ? !scroll.atEnd : !scroll.atStart;
    if (state.isScrollingContent && hasRoom) {
      return { state: { ...state, lastY: y }, effects: [{ type: 'scroll', delta }] };
    }
    const largest = largestExtent(config);
    const isPushedPast = delta > 0 && fingerExtent > largest && state.extent <= largest;
    if (!isPushedPast || scroll.atEnd) return undefined;
    const effects: MachineEffect[] = [{ type: 'scroll', delta: fingerExtent - largest }];
    if (state.extent !== largest) effects.unshift({ type: 'move', extent: largest });
    return {
      state: {
        ...state,
        extent: largest,
        anchorY: y,
        anchorExtent: largest,
        lastY: y,
        isScrollingContent: true,
      },
      effects,
    };
  },

  release({ isScrollingContent, extent, restingIndex }, event, config) {
    if (!isScrollingContent) return undefined;
    const { snapPoints } = config;
    const largest = snapPoints.length - 1;
    const effects: MachineEffect[] = [{ type: 'fling-scroll', velocity: -event.velocity }];
    if (restingIndex !== largest) {
      effects.push({ type: 'snap', id: snapPoints[largest]!.id, reason: 'swipe' });
    }
    return { state: initialState(extent, largest), effects };
  },
};
