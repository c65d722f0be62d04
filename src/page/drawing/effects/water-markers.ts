import { pending } from '../../../match/world/pending';
import type { EffectPainter } from './painter';

export const drawSplash: EffectPainter = () => pending('drawSplash');
export const drawTorpedoWake: EffectPainter = () => pending('drawTorpedoWake');
export const drawTorpedoPlume: EffectPainter = () => pending('drawTorpedoPlume');
export const drawBloodMist: EffectPainter = () => pending('drawBloodMist');
export const drawBlood: EffectPainter = () => pending('drawBlood');
export const drawAttackMarker: EffectPainter = () => pending('drawAttackMarker');
export const drawMoveMarker: EffectPainter = () => pending('drawMoveMarker');
export const drawDamageNumber: EffectPainter = () => pending('drawDamageNumber');
export const drawLightning: EffectPainter = () => pending('drawLightning');
export const drawDeathrayBeam: EffectPainter = () => pending('drawDeathrayBeam');
export const drawPromotion: EffectPainter = () => pending('drawPromotion');
export const drawHeal: EffectPainter = () => pending('drawHeal');
