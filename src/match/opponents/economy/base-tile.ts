import { getById } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import type { Tile } from '../../world/records/geometry';
import type { Turn } from '../turn';

/** The tile under the middle of the side's Command Center, or (tx, ty) once that is gone. */
export function baseTile(t: Turn, tx: number, ty: number): Tile {
  const commandCenter = getById(t.cmdCenter);
  if (!commandCenter) return { tx, ty };
  return { tx: Math.floor(commandCenter.x / TILE), ty: Math.floor(commandCenter.y / TILE) };
}
