/** How big an uploaded file may be, in bytes. */
export const UPLOAD_SIZE_LIMITS = {
  questEvidence: 8 * 1024 * 1024,
} as const;
