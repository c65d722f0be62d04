import { pending } from '../../../match/world/pending';
import type { EffectPainter } from './painter';

export const drawDebris: EffectPainter = () => pending('drawDebris');
export const drawPartDebris: EffectPainter = () => pending('drawPartDebris');
export const drawBuildingChunk: EffectPainter = () => pending('drawBuildingChunk');
export const drawDogLimb: EffectPainter = () => pending('drawDogLimb');
export const drawSpiderLeg: EffectPainter = () => pending('drawSpiderLeg');
export const drawRotorDebris: EffectPainter = () => pending('drawRotorDebris');
export const drawAircraftPart: EffectPainter = () => pending('drawAircraftPart');
export const drawShipPart: EffectPainter = () => pending('drawShipPart');
export const drawFlyingGore: EffectPainter = () => pending('drawFlyingGore');
export const drawFlyingVehiclePart: EffectPainter = () => pending('drawFlyingVehiclePart');
