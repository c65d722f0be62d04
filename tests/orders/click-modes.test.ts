import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { disarmPositionOrders, strikeSpreadNow, tacticalSelKey } from '../../src/match/orders/aiming';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { modes, selection } from '../../src/match/world/state';
import { carpetArm, disarmArmedOrders, disarmClickModes } from '../../src/page/input/click-modes';
import { emptyWorld } from '../world/fixture';

let cursor: string;

beforeEach(() => {
  emptyWorld();
  disarmPositionOrders();
  disarmClickModes();
  cursor = 'default';
  hooks.setMapCursor = (shape) => {
    cursor = shape;
  };
});

test('arming a carpet run puts every other armed click away', () => {
  Object.assign(modes, { buildMode: 'WALL', missileMode: true, missileLauncherIds: [4], patrolMode: true });
  assert.equal(carpetArm([]), false);
  assert.ok(modes.missileMode && modes.patrolMode && modes.buildMode);
  assert.equal(carpetArm([7]), true);
  assert.deepEqual(
    [modes.buildMode, modes.missileMode, modes.missileLauncherIds, modes.patrolMode],
    [null, false, null, false],
  );
  assert.deepEqual([modes.carpetMode, modes.carpetUnitIds, cursor], [true, [7], 'crosshair']);
});

test('an armed click goes with the last of the selection that it was armed for', () => {
  const carrier = makeUnit('AIRCRAFT_CARRIER', 500, 500, 'player');
  const launchers = [20, 30].map((tx) => makeBuilding('TACTICAL_LAUNCHER', tx, 20, 'player').id);
  const select = (...ids: number[]) => {
    selection.selectedIds = new Set(ids);
    disarmArmedOrders();
  };
  Object.assign(modes, { tacticalMode: true, tacticalLauncherIds: launchers });
  Object.assign(modes, { carrierStrikeMode: true, attackMoveMode: true });
  select(launchers[1]!, carrier.id);
  assert.deepEqual([modes.tacticalMode, modes.carrierStrikeMode, modes.attackMoveMode], [true, true, false]);
  cursor = 'crosshair';
  select(carrier.id);
  assert.deepEqual([modes.tacticalMode, modes.tacticalLauncherIds, cursor], [false, null, 'default']);
  select(launchers[0]!);
  assert.equal(modes.carrierStrikeMode, false);

  select(launchers[1]!, carrier.id, launchers[0]!);
  assert.equal(tacticalSelKey(), launchers.join(','), 'the order of selecting does not matter');
});

test('a spread that is no number is the pattern’s own', () => {
  const spreads = [Number.NaN, 5, -1, 0.4].map((spread) => {
    modes.strikeSpread = spread;
    return strikeSpreadNow();
  });
  modes.strikeSpread = 1;
  assert.deepEqual(spreads, [1, 2, 0, 0.4]);
});
