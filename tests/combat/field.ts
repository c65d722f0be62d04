import { updateCombat } from '../../src/match/combat/step';
import { prepareFrame, simulateFrame } from '../../src/match/step';
import type { Entity } from '../../src/match/world/entity';
import type { TileKind } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';
import { clock, ground, match } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

const SIZE = 64;

/**
 * Starts a match on an empty field of 64 by 64 tiles. It is a sandbox match, since any other match without bases ends
 * at once. The clock is past the first seconds, in which no side can be defeated.
 */
export function openField(kindAt: (tx: number, ty: number) => TileKind): void {
  emptyWorld();
  seedChance(7);
  Object.assign(ground, { MAP_W: SIZE, MAP_H: SIZE, WORLD_W: SIZE * 32, WORLD_H: SIZE * 32 });
  ground.tileMap = Uint8Array.from({ length: SIZE * SIZE }, (_, i) => kindAt(i % SIZE, Math.floor(i / SIZE)));
  ground.buildingGrid = new Uint8Array(SIZE * SIZE);
  Object.assign(match, { isMultiplayer: false, isHost: true, sandboxMode: true });
  clock.gameTime = 100;
}

export const lost = (entity: Entity) => entity.maxHp - entity.hp;

/** Steps the whole match. */
export function play(seconds: number): void {
  step(seconds, simulateFrame);
}

/** Steps only the combat: units don't move, and missiles and shells don't fly. */
export function fight(seconds: number): void {
  step(seconds, updateCombat);
}

function step(seconds: number, simulate: (dt: number) => void): void {
  const dt = 1 / 60;
  for (let left = Math.round(seconds / dt); left > 0; left--) {
    prepareFrame(dt, dt);
    simulate(dt);
  }
}
