/**
 * `isNow` while things out of view are drawn for the sake of their pictures, in time that no frame needs: any number of new
 * ones may be taken then, but none to keep art moving.
 */
export const spareTime = { isNow: false };
