/*
 * Keeps the frames of a page as a tree: a new frame adds itself to its parent, and destroy() takes
 * it out again. The top frame, the subtree and the origin are worked out anew at each reading.
 */
import type Electron from 'electron';

type RealFrame = Pick<
  Electron.WebFrameMain,
  'url' | 'name' | 'origin' | 'routingId' | 'processId' | 'isDestroyed'
>;

let lastFrame = 0;

/** A frame as the browser reports it. The object stays the same while the frame shows other pages. */
export class WebFrame implements RealFrame {
  url = '';
  name = '';
  processId = 0;
  readonly routingId = ++lastFrame;
  readonly id: string;
  readonly parent: WebFrame | null;
  readonly frames: WebFrame[] = [];
  readonly #say: (channel: string, values: unknown[]) => void;
  #destroyed = false;

  constructor(
    id: string,
    parent: WebFrame | null,
    say: (channel: string, values: unknown[]) => void,
  ) {
    this.id = id;
    this.parent = parent;
    this.#say = say;
    parent?.frames.push(this);
  }

  get top(): WebFrame {
    return this.parent?.top ?? this;
  }

  get detached() {
    return this.#destroyed;
  }

  get origin() {
    return URL.canParse(this.url) ? new URL(this.url).origin : 'null';
  }

  get framesInSubtree(): WebFrame[] {
    return [this, ...this.frames.flatMap((frame) => frame.framesInSubtree)];
  }

  isDestroyed() {
    return this.#destroyed;
  }

  send(channel: string, ...values: unknown[]) {
    // Only the top frame passes messages on; a call on a child does nothing.
    if (!this.parent) this.#say(channel, values);
  }

  destroy() {
    this.#destroyed = true;
    // A second call finds -1 and leaves the siblings alone.
    const place = this.parent?.frames.indexOf(this) ?? -1;
    if (place >= 0) this.parent?.frames.splice(place, 1);
  }
}
