/** The keyboard focus of a text control. */
export const formControlFocusClassName =
  'outline-hidden focus-visible:border-ring focus-visible:inset-ring-1 focus-visible:inset-ring-ring/60';

/** For a control inside an input group, which draws its border and its states. */
export const inputGroupControlClassName =
  'border-0 shadow-none outline-hidden ring-0 focus-visible:inset-ring-0 aria-invalid:ring-0';

export const controlSurfaceClassName = 'bg-(--bv-app-control) hover:bg-(--bv-app-control-hover)';

export const invalidClassName =
  'aria-invalid:border-destructive aria-invalid:ring-3 aria-invalid:ring-destructive/40';
