/**
 * `isNow` is true while pictures of things out of view are prepared, in time that no frame needs. Any number of new
 * pictures may be taken then, but old pictures of moving art aren't renewed.
 */
export const spareTime = { isNow: false };
