export { _drawAirPlan } from './air-missions';
export { _drawCarpetPreview, drawMoabStrikePreview } from './strike-previews';
