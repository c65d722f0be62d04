import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import type { Entity } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { distBetween, turnBetween } from '../../src/match/world/geometry';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { joinEnds } from './ends';

const GUEST = 'player2';
/** Columns before this one are land, the others water. */
const SHORE = 60;
const FIGHT = 8;
/** Seconds in which the last missiles land, and the guest learns of it. */
const AFTERMATH = 4;

const TABLE = { ...UDEF, ...BDEF };
/** All types that fire by themselves. */
const ARMED = (Object.keys(TABLE) as (UnitType | BuildingType)[]).filter((type) => {
  const { attack = 0, from, launcher }: { attack?: number; from?: unknown; launcher?: unknown } = TABLE[type];
  return attack > 0 && from !== 'NONE' && !launcher;
});

test('a guest sees and hears a battle of all units and towers as it happens on the host', async () => {
  const { host, guest, line, play } = await joinEnds();
  line.delayMs = 50;
  const ends = [host, guest];
  const heard = ends.map((end) => end.listen());
  const seen = ends.map(() => new Set<string>());
  for (const { view, ground } of ends) {
    Object.assign(view, { viewW: ground.WORLD_W, viewH: ground.WORLD_H, camX: 0, camY: 0 });
    ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W < SHORE ? T_GRASS : T_WATER));
  }
  for (let i = 0; i < 24; i++) host.make('POWER_PLANT', i % 2 ? GUEST : 'enemy');

  const duels = ARMED.map((type, i) => {
    const { range = 1, moveType, attackType }: { range?: number; moveType?: string; attackType: string } = TABLE[type];
    const isAtSea = moveType === 'sea' || attackType === 'sea';
    const sides = i % 2 ? ([GUEST, 'enemy'] as const) : (['enemy', GUEST] as const);
    const x = TILE * ((isAtSea ? SHORE + 4 : 4) + 16 * (i % 3));
    const y = TILE * (6 + 8 * Math.floor(i / 3));
    const prey = attackType === 'air' ? 'HELICOPTER' : isAtSea ? 'BATTLESHIP' : 'MEGA_TANK';
    const target = host.make(prey, sides[1], {
      x: x + TILE * Math.min(7, Math.max(1.2, 0.9 * range)),
      y,
      knockdown: 1e6,
    });
    const firer = host.make(type, sides[0], { x, y, deployed: 'deployable' in TABLE[type] });
    const order = { state: 'attacking', targetId: target.id, orderedTargetId: target.id, playerOrder: true } as const;
    if (!firer.isBuilding) give(firer, order);
    // So that the guest sees who fires.
    const witness = host.make('SPY_DRONE', GUEST, { x, y: y + 30 });
    for (const one of [firer, target, witness]) one.hp = one.maxHp = 1e9;
    return { firer, target };
  });
  const watch = (seconds: number) => {
    for (let pass = 0; pass < seconds * 50; pass++) {
      play(20);
      guest.showPass();
      for (const [i, end] of ends.entries()) for (const { type } of end.field.effects) seen[i].add(type);
    }
  };
  watch(FIGHT);
  const crooked = duels.filter(({ firer }) => firer.moveType !== 'air' && !isAlike(guest.getById(firer.id)!, firer));
  assert.deepEqual(
    crooked.map(({ firer }) => firer.type),
    [],
    'the guest sees these elsewhere, or facing elsewhere',
  );
  for (const { target } of duels) host.vanish(target);
  watch(AFTERMATH);

  const [onHost, onGuest] = heard.map(byKind);
  const lost = [...onHost].filter(([kind, places]) => {
    const shared = places.filter((place) => onGuest.get(kind)?.includes(place));
    // Some come from outside the guest's sight, or too late.
    return shared.length < places.length / 2;
  });
  assert.deepEqual(lost, [], 'the guest doesn’t hear these, or hears them elsewhere');
  assert.deepEqual([...seen[1]].sort(), [...seen[0]].sort(), 'the effects that both see');
});

/** Whether both stand at the same place, and the hulls and the turrets point the same way. */
function isAlike(one: Entity, other: Entity): boolean {
  const turns = [turnBetween(one.facingAngle, other.facingAngle), turnBetween(one.turretAngle, other.turretAngle)];
  return distBetween(one, other) < 10 && turns.every((turn) => Math.abs(turn) < 0.3);
}

/** The places of the sounds of each kind. */
function byKind(heard: readonly string[]): Map<string, string[]> {
  const kinds = new Map<string, string[]>();
  for (const sound of heard) {
    // The host has a function of its own for this shot.
    const [kind, place] = sound.replace('playSniperShot', 'playShot of SNIPER').split(' at ');
    kinds.set(kind, [...(kinds.get(kind) ?? []), place]);
  }
  return kinds;
}
