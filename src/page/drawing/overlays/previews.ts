export { drawAirPlan } from './air-missions';
export { drawCarpetPreview, drawMoabStrikePreview } from './strike-previews';
