export const dialogOverlayClassName =
  'fixed inset-0 z-50 bg-black/50 transition-opacity duration-100 data-ending-style:opacity-0 data-starting-style:opacity-0 motion-reduce:transition-none';

/** A card in the middle of the window. Margins put it on whole pixels, a translation wouldn't. */
export const dialogPanelClassName =
  'fixed inset-0 z-50 m-auto grid h-fit w-full max-w-[calc(100%-2rem)] gap-4 overscroll-contain rounded-xl bg-popover p-4 text-popover-foreground text-sm shadow-panel outline-hidden ring-1 ring-foreground/10 ' +
  'transition-[opacity,scale] duration-100 data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0 motion-reduce:transition-none';
