import type { BuildingType } from '../world/buildings';
import type { Building, Entity } from '../world/entity';
import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';

/** Why a building may not stand somewhere. */
export type PlacementReason =
  | 'type'
  | 'cost'
  | 'limit'
  | 'bounds'
  | 'peace'
  | 'seaOil'
  | 'needOil'
  | 'occupied'
  | 'enemy'
  | 'reach'
  | 'water'
  | 'oil'
  | 'shore'
  | 'far';

/** Takes the code of a refusal; an acceptance leaves it as it was. */
export interface ReasonRecord {
  reason?: PlacementReason;
}

/** The buildings that can matter to one type within one box of top-left tiles. */
export interface PlacementPrescan {
  blockers: Building[];
  near: Building[];
}

/** May `side` put a building of this type with its top-left tile at (tx, ty)? Cost is not asked. */
export function canPlaceBuildingForSide(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  forPreview = false,
  pre: PlacementPrescan | null = null,
  why: ReasonRecord | null = null,
): boolean {
  return pending('canPlaceBuildingForSide', true);
}

/** The local cursor's check: the same, and the local side can pay for it. */
export function canPlaceBuilding(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  forPreview = false,
  pre: PlacementPrescan | null = null,
  why: ReasonRecord | null = null,
): boolean {
  return pending('canPlaceBuilding', true);
}

/** No enemy building stands too close to an extractor on tile (tx, ty). */
export function extractorEnemyClear(
  tx: number,
  ty: number,
  side: SideKey,
  list: readonly Entity[] | null = null,
  forPreview = false,
): boolean {
  return pending('extractorEnemyClear', true);
}

/** Some base building of the side or an ally lies within the extractor's reach of the tile. */
export function extractorInReach(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  list: readonly Entity[] | null = null,
): boolean {
  return pending('extractorInReach', true);
}

/** How far from its side's base an extractor may stand, in tiles. */
export function extractorReach(type: BuildingType): number {
  return pending('extractorReach', 60);
}

/** The toast for a refusal. */
export function placementRefusalText(reason: PlacementReason | string | undefined, type: string): string {
  return pending('placementRefusalText', 'Cannot place here');
}

/** Gathers once what many checks of one type within a box would each search for. */
export function _placementPrescan(
  type: BuildingType,
  minTx: number,
  minTy: number,
  maxTx: number,
  maxTy: number,
  from: PlacementPrescan | null = null,
): PlacementPrescan | null {
  return pending('_placementPrescan', null);
}

/** The side's living buildings of the type, those under construction included. */
export function ownBuildingCount(type: BuildingType, side: SideKey): number {
  return pending('ownBuildingCount', 0);
}

/** The side has as many buildings of the type as it may have. */
export function atBuildCap(type: BuildingType, side: SideKey): boolean {
  return pending('atBuildCap', false);
}

/** Arms placement of the type for the local player, or says why not. */
export function startBuildMode(type: BuildingType): void {
  pending('startBuildMode');
}
