import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Aircraft, type Entity, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import { debug, fog, view } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { drawDockedAircraft } from '../../src/page/drawing/field/docked-aircraft';
import { surface } from '../../src/page/drawing/surface';
import { liftOff } from '../../src/page/drawing/units/aircraft';
import { UNIT_PAINTERS } from '../../src/page/drawing/units/dispatch';
import { emptyWorld } from '../world/fixture';

test('aircraft are drawn small on the ground; as they lift off, they grow and their shadow moves away', () => {
  emptyWorld();
  fog.fogMap = new Uint8Array(160 * 160).fill(2);
  debug.lodEnabled = false;
  Object.assign(view, { camX: 600, camY: 600, camZoom: 1, viewW: 1200, viewH: 900 });
  const airfield = makeBuilding('AIRFIELD', 30, 30, 'player');
  const carrier = makeUnit('AIRCRAFT_CARRIER', 1000, 1000, 'player');

  const cases: [what: string, type: UnitType, base: Entity, fields: Fields, scale: number, shadow: number][] = [
    ['on the apron', 'FIGHTER', airfield, {}, 0.68, 0],
    ['on the deck', 'FIGHTER', carrier, {}, 0.62, 0],
    ['at the start of its roll', 'FIGHTER', airfield, { airLeg: 'roll', airPathT: 0.9 }, 0.68, 0],
    ['lifting off', 'FIGHTER', airfield, { airLeg: 'roll', airPathT: 1.5 }, 0.84, 0.5],
    ['touching down', 'B2', airfield, { airLeg: 'land', airPathT: 0 }, 1, 1],
    ['in the hangar', 'RAPIER', carrier, { deckSlot: 8 }, 0, 0],
  ];
  for (const [what, type, base, fields, scale, shadow] of cases) {
    const a = makeUnit(type, base.x, base.y, 'player') as Aircraft;
    give(a, { state: 'docked', homeBaseId: base.id, deckSlot: 0, ...fields });
    const seen = paintedScale(a);
    assert.ok(Math.abs(seen.scale - scale) < 1e-9 && Math.abs(seen.shadow - shadow) < 1e-9, `${what}: ${seen.scale}`);
    assert.deepEqual([surface.ovScale, liftOff.height], [1, null], what);
  }
});

function paintedScale(a: Aircraft): { scale: number; shadow: number } {
  const seen = { scale: 0, shadow: 0 };
  let scale = 1;
  surface.ctx = new Proxy({} as Record<string | symbol, unknown>, {
    get: (kept, name) => {
      if (name in kept) return kept[name];
      return (x: number) => {
        if (name === 'scale') scale *= x;
      };
    },
  }) as unknown as CanvasRenderingContext2D;
  const painter = UNIT_PAINTERS[a.type];
  UNIT_PAINTERS[a.type] = () => {
    seen.scale = scale;
    seen.shadow = liftOff.height ?? -1;
  };
  drawDockedAircraft(a);
  UNIT_PAINTERS[a.type] = painter;
  return seen;
}
