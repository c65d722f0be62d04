/**
 * `isNow` while pictures of things out of view are prepared, in time that no frame needs. Any number of new ones may be
 * taken then, but none is renewed for its animation.
 */
export const spareTime = { isNow: false };
