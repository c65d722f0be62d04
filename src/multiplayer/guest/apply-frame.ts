/** What the newest applied frame left behind. All zero while no frame has been applied. */
export const appliedFrame = {
  /** How many frames have been applied; per-side lists made at another count are stale. */
  mpApplyCount: 0,
  /** When the last frame arrived, in ms of this machine's clock. */
  mpSnapTime: 0,
};
