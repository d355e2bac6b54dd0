/** The look of a text box; while it is read-only, its text is on its way. */
export const TEXT_BOX =
  'block w-full resize-none rounded-lg border border-input bg-control px-2.5 py-2 text-sm transition-colors hover:bg-control-hover read-only:opacity-50';
