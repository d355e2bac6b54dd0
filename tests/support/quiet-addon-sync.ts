/** The part of the bridge that keeps guild and game in step, for tests about something else. */
export const quietAddonSync = {
  writeAddonGuildData: async () => ({ ok: true, error: null }),
  writeAddonReservations: async () => ({ ok: true, raids: [] }),
  claimAddonIntents: async () => [],
  getRaidLogUploads: async () => ({ segments: [] }),
  getGuildTaxUploads: async () => ({ batches: [], held: 0 }),
  recordFeatureUse() {},
  onTick: () => () => {},
};
