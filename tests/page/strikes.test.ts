import assert from 'node:assert/strict';
import { after, beforeEach, test } from 'node:test';
import { type Building, makeBuilding } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { T_GRASS, TILE } from '../../src/match/world/match-setup';
import { fog, selection } from '../../src/match/world/state';
import { hand, putAway } from '../../src/page/input/armed';
import { arm, pressArmed } from '../../src/page/input/arming';
import { tacticalStrike } from '../../src/page/input/launcher-clicks';
import { issueCarpetCommand } from '../../src/page/input/strike-clicks';
import { dummy, HERE, openRange, wait } from '../strikes/range';

let toasts: string[] = [];

beforeEach(() => {
  openRange(T_GRASS);
  fog.noFog = true;
  putAway();
  toasts = [];
  hooks.showNotification = (text) => toasts.push(text);
});
after(() => {
  delete hooks.showNotification;
});

function launcher(type: 'MISSILE_LAUNCHER' | 'TACTICAL_LAUNCHER', fields: Partial<Building>, east = 0): Building {
  return Object.assign(makeBuilding(type, (HERE.x + east) / TILE, HERE.y / TILE, 'player'), {
    powered: true,
    ...fields,
  });
}

const click = (x: number, y: number) => pressArmed({ x, y }, false);

test('the crosshair stays after a refused strike, and disappears after a launched one', () => {
  const silo = launcher('MISSILE_LAUNCHER', { powered: false });
  arm({ kind: 'silo', shooterIds: [silo.id] });
  click(HERE.x + 300, HERE.y);
  assert.deepEqual([hand.armed?.kind, toasts], ['silo', ['No power!']]);
  silo.powered = true;
  click(HERE.x + 300, HERE.y);
  assert.deepEqual([hand.armed, toasts.length], [null, 1]);
  assert.equal(silo.siloOrder?.tx, HERE.x + 300);
});

test('three clicks fire one missile from each of three launchers, even if the first has reloaded', () => {
  const launchers = [0, 64, 128].map((east) => launcher('TACTICAL_LAUNCHER', { ammo: 3 }, east));
  const ids = launchers.map(({ id }) => id);
  selection.selectedIds = new Set(ids);
  const tanks = [500, 560, 620].map((east) => dummy('TANK', 'enemy', east));
  wait(1 / 60);
  for (const tank of tanks) {
    tacticalStrike(ids, tank.x, tank.y);
    for (const one of launchers) one.attackTimer = 0;
  }
  assert.deepEqual(
    launchers.map(({ ammo }) => ammo),
    [2, 2, 2],
  );
});

test('bombers of a group strike side by side, and the player reads why one of them can’t', () => {
  const group = (type: 'B2' | 'STEALTH_BOMBER') => {
    const [left, right, empty] = [-300, 300, 0].map((south) => dummy(type, 'player', -500, south));
    empty.ammo = 0;
    return [left, right, empty];
  };
  const heavy = group('B2');
  arm({ kind: 'salvo', shooterIds: heavy.map(({ id }) => id) });
  click(HERE.x, HERE.y);
  assert.deepEqual(
    heavy.map((bomber) => bomber.order.attackGroundY && Math.round(bomber.order.attackGroundY - HERE.y)),
    [-150, 150, null],
  );
  const carpet = group('STEALTH_BOMBER');
  assert.equal(issueCarpetCommand(carpet, HERE.x, HERE.y, 0), 2);
  assert.deepEqual(
    carpet.map(({ flight }) => flight!.carpetRun && Math.sign(flight!.carpetRun.cy - HERE.y)),
    [0, 1, null],
  );
  assert.deepEqual(toasts, [
    'B-2 has no MOAB: it rearms at its Airfield',
    'MOAB pattern: 2 bombs',
    'B-120: no bombs left',
    'Carpet pattern: 2 runs',
  ]);
});

test('the crosshair of Tactical Launchers disappears after their last missile', () => {
  const one = launcher('TACTICAL_LAUNCHER', { ammo: 2 });
  arm({ kind: 'tactical', shooterIds: [one.id] });
  const armed = [1, 2].map(() => {
    click(HERE.x + 300, HERE.y);
    return hand.armed !== null;
  });
  assert.deepEqual([armed, toasts], [[true, false], ['Stockpile empty — all missiles on their way']]);
});
