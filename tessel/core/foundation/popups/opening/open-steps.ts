import { popupResult } from '../../kernel/actions';
import { changeSource, createAnswerWait } from '../../kernel/change';
import { on } from '../../kernel/events';
import type { ChangeSource, Cleanup, Store } from '../../kernel/types';
import type { PositionAnchor } from '../../platform/position';
import type { Opener } from '../popup-attributes';
import type { ReturnMode } from '../popup-focus';
import type { PopupLayer } from '../popup-layer';
import type { PopupPayload } from '../popup-payload';

/** What somebody says who opens a popup. */
export interface OpenRequest {
  event?: Event | undefined;
  /** Closes the popup when it is aborted. */
  signal?: AbortSignal | undefined;
  reason?: string | undefined;
  by?: Opener;
  /** The key of the trigger that it is opened from, and what that one carries. */
  trigger?: string | undefined;
  payload?: unknown;
  anchor?: PositionAnchor;
  // biome-ignore lint/suspicious/noExplicitAny: components add fields of their own
  [extra: string]: any;
}

interface SettledRequest extends OpenRequest {
  reason: string;
  payloadReason: string;
}

export interface CloseRequest {
  reason?: string | undefined;
  event?: Event | undefined;
  returnValue?: string | undefined;
  focus?: ReturnMode;
}

/** Why a popup closed. */
export interface CloseRecord {
  reason: string;
  source: ChangeSource;
  returnValue?: string;
}

type OpenStep = (by?: Opener) => boolean;
type CloseStep = () => boolean;

/** Let a component decide whether and when a step is taken. */
export interface StepRules {
  open?: (request: SettledRequest, step: OpenStep) => boolean;
  reopen?: (request: SettledRequest, step: OpenStep) => boolean;
  close?: (request: CloseRequest & { reason: string }, step: CloseStep) => boolean;
}

export interface OpenDetails {
  reason: string;
  event?: Event | undefined;
  returnValue?: string;
}

interface OpenStepsConfig {
  popup: Pick<PopupLayer, 'observe' | 'opening' | 'opener' | 'requestClose' | 'returnFocus'>;
  store: Store;
  /** Asks for a change of `open`; answers whether it took. */
  change(open: boolean, details: OpenDetails): boolean;
  payload?: PopupPayload | undefined;
  dismissal?: { allows(reason: string, event?: Event): boolean } | undefined;
  returnFocus?: () => ReturnMode | undefined;
  rules?: StepRules;
  onDestroy(cleanup: Cleanup): void;
}

interface Reasons {
  reason?: string;
  event?: Event;
}

function recordOf(reason: string, event?: Event, returnValue?: string): CloseRecord {
  const record: CloseRecord = { reason, source: changeSource(reason, event) };
  if (returnValue !== undefined) record.returnValue = returnValue;
  return record;
}

/** The one way in which every popup opens and closes. */
export function createOpenSteps(config: OpenStepsConfig) {
  const { popup, store, change, payload, dismissal, rules = {} } = config;
  let pending: { promise: Promise<CloseRecord>; settle(record: CloseRecord): void } | undefined;
  let requested: CloseRecord | undefined;
  let anchor: PositionAnchor;

  const whenAnswered = createAnswerWait(config);
  const isOpen = () => Boolean(store.get().open);

  function settle(record: CloseRecord) {
    const settled = pending;
    pending = undefined;
    settled?.settle(record);
  }

  /** The outcome of this opening, shared by all who ask for it. */
  function result(signal?: AbortSignal) {
    if (!pending) {
      let settlePromise: (record: CloseRecord) => void = () => {};
      const promise = new Promise<CloseRecord>((resolve) => {
        settlePromise = resolve;
      });
      pending = { promise: popupResult(promise), settle: settlePromise };
    }
    const { promise } = pending;
    if (signal && !signal.aborted) {
      const stop = on(signal, 'abort', () => popup.requestClose('imperative'), { once: true });
      promise.then(stop);
    }
    return promise;
  }

  function attempt(request: OpenRequest, openReason?: string) {
    const { event, signal, trigger } = request;
    const settledAs = (reason: string, cause?: Event) => ({
      opened: false,
      result: popupResult(Promise.resolve(recordOf(reason, cause))),
    });
    if (signal?.aborted) return settledAs('imperative');
    const payloadReason = request.reason ?? (event ? 'trigger-press' : 'imperative');
    const reason = openReason ?? payloadReason;
    const settled: SettledRequest = { ...request, reason, payloadReason };

    const step: OpenStep = (by = request.by ?? 'imperative') => {
      anchor = request.anchor;
      const restore = payload?.opening(trigger, request.payload, { reason: payloadReason, event });
      popup.opening(by, event);
      const took = change(true, { reason, event });
      if (!took) restore?.();
      return took;
    };

    if (isOpen()) {
      if (popup.opener() === 'hover' && request.by !== 'hover') {
        popup.opening(request.by ?? 'imperative', event);
      }
      if (trigger === undefined && 'payload' in request) {
        const took = payload?.reopening(request, { reason: payloadReason, event });
        if (took && request.anchor) anchor = request.anchor;
      }
      const opened = rules.reopen?.(settled, step) ?? false;
      return { opened, result: result(signal) };
    }
    const opened = rules.open ? rules.open(settled, step) : step();
    return opened ? { opened, result: result(signal) } : settledAs(reason, event);
  }

  function show(request: OpenRequest, openReason?: string) {
    return attempt(request, openReason).result;
  }

  function hide(request: CloseRequest = {}) {
    const { reason = 'imperative', event, returnValue } = request;
    if (!isOpen()) return false;
    if (dismissal && !dismissal.allows(reason, event)) return false;

    const step: CloseStep = () => {
      const record = recordOf(reason, event, returnValue);
      requested = record;
      popup.returnFocus(request.focus ?? config.returnFocus?.() ?? true);
      const details: OpenDetails = { reason, event };
      if (returnValue !== undefined) details.returnValue = returnValue;
      const took = change(false, details);
      /** What was asked for in vain explains no later closing. */
      const forget = () => {
        if (requested !== record || !isOpen()) return;
        requested = undefined;
        popup.returnFocus(true);
      };
      if (took) whenAnswered('open', false, forget);
      else forget();
      return took;
    };
    return rules.close ? rules.close({ ...request, reason }, step) : step();
  }

  const setOpen = (open: boolean, { reason, event }: Reasons = {}) =>
    open
      ? attempt({ event, reason: 'imperative' }, reason ?? 'imperative').opened
      : hide({ reason, event });

  popup.observe((open) => {
    const record = requested ?? { reason: 'imperative', source: 'programmatic' };
    requested = undefined;
    if (open) return undefined;
    settle(record);
    return record;
  });
  config.onDestroy(() => settle({ reason: 'unmount', source: 'programmatic' }));

  return {
    api: {
      isOpen,
      setOpen,
      open: (request: OpenRequest = {}) =>
        show({ ...request, reason: request.reason ?? 'imperative' }),
      close: ({ reason, event, returnValue }: Reasons & { returnValue?: string } = {}) =>
        hide({ reason, event, returnValue }),
      toggle: (given: Reasons = {}) => setOpen(!isOpen(), given),
    },
    show,
    attempt,
    hide,
    result,
    anchor: () => anchor,

    /** Moves an open popup to another trigger. */
    takeOver({ trigger, payload: next, anchor: to, reason, event }: OpenRequest) {
      anchor = to;
      payload?.handOver(trigger, next, { reason: reason ?? 'imperative', event });
    },
  };
}

export type OpenSteps = ReturnType<typeof createOpenSteps>;
