/** Fixed when the page loads. */
export const isMac = window.bvVantor.platform === 'darwin';
