import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { setOil } from '../../src/match/world/oil';
import { pointer, selection } from '../../src/match/world/state';
import { type Armed, hand } from '../../src/page/input/armed';
import { arm, dropArmedOfTheDead, pressArmed, releaseArmed, rightClickArmed } from '../../src/page/input/arming';
import { upgradeLowestFirst } from '../../src/page/input/group-orders';
import { sendSelection } from '../../src/page/input/place-orders';
import { selectionChanged } from '../../src/page/input/selection';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

const kind = () => hand.armed?.kind;

function select(...ids: number[]): void {
  selection.selectedIds = new Set(ids);
  selectionChanged();
}

test('the crosshair disappears when nothing that could use it is selected', () => {
  const carrier = makeUnit('AIRCRAFT_CARRIER', 500, 500, 'player').id;
  const [first, second] = [20, 30].map((tx) => makeBuilding('TACTICAL_LAUNCHER', tx, 20, 'player').id) as [
    number,
    number,
  ];
  const cases: [armed: Armed, selected: number[], stays: boolean][] = [
    [{ kind: 'tactical', shooterIds: [first, second] }, [second, carrier], true],
    [{ kind: 'tactical', shooterIds: [first, second] }, [carrier], false],
    [{ kind: 'wingStrike' }, [first, carrier], true],
    [{ kind: 'wingStrike' }, [first], false],
    [{ kind: 'attackMove' }, [carrier], false],
    [{ kind: 'building', type: 'BUNKER' }, [], true],
  ];
  for (const [armed, selected, stays] of cases) {
    arm(armed);
    select(...selected);
    assert.equal(kind(), stays ? armed.kind : undefined, `${armed.kind} with ${selected}`);
  }
});

test('either mouse button places a patrol, and with Alt it becomes an attack-move', () => {
  const tank = makeUnit('TANK', 500, 500, 'player');
  select(tank.id);
  const there = { x: 900, y: 500 };
  const click = (armed: Armed, press: () => void) => {
    tank.order.playerOrder = true;
    arm(armed);
    press();
    assert.equal(hand.armed, null);
    const outcome = tank.order.patrolA ? 'patrol' : tank.order.playerOrder ? 'move' : 'attack-move';
    tank.order.patrolA = null;
    return outcome;
  };
  assert.deepEqual(
    [
      click({ kind: 'patrol' }, () => pressArmed(there, false)),
      click({ kind: 'patrol' }, () => rightClickArmed(there, false)),
      click({ kind: 'attackMove' }, () => pressArmed(there, false)),
      click({ kind: 'patrol' }, () => rightClickArmed(there, true)),
    ],
    ['patrol', 'patrol', 'attack-move', 'attack-move'],
  );
});

test('a rally path takes eight places, and the player is told when another one isn’t added', () => {
  const barracks = makeBuilding('BARRACKS', 20, 20, 'player');
  select(barracks.id);
  const toasts: string[] = [];
  hooks.showNotification = (text) => toasts.push(text);
  for (let i = 0; i < 9; i++) sendSelection(900 + 32 * i, 900, true);
  assert.equal(barracks.rallyPath?.length, 8);
  assert.deepEqual(toasts.slice(-2), ['Rally leg 8 added', 'The rally path is full']);
});

test('the crosshair disappears when all its launchers are being upgraded or gone', () => {
  const silos = [20, 30].map((tx) => makeBuilding('MISSILE_LAUNCHER', tx, 20, 'player'));
  setOil('player', 1e6);
  const shooterIds = silos.map(({ id }) => id);
  arm({ kind: 'silo', shooterIds });
  upgradeLowestFirst(silos.slice(0, 1));
  assert.equal(kind(), 'silo', 'the second can still fire');
  upgradeLowestFirst(silos.slice(1));
  assert.equal(kind(), undefined);

  arm({ kind: 'silo', shooterIds });
  silos[0].dead = true;
  dropArmedOfTheDead();
  assert.equal(kind(), 'silo');
  silos[1].dead = true;
  dropArmedOfTheDead();
  assert.equal(kind(), undefined);
});

test('a bomber’s run goes through the pressed point toward the mouse, but a tiny drag doesn’t turn it', () => {
  const [bomber, second] = [0, 0].map(() => makeUnit('STEALTH_BOMBER', 1000, 2000, 'player')) as [Unit, Unit];
  const fly = (shooter: Unit, mouse: { x: number; y: number }) => {
    arm({ kind: 'carpet', shooterIds: [shooter.id] });
    pressArmed({ x: 2000, y: 2000 }, false);
    Object.assign(pointer.mouseWorld, mouse);
    releaseArmed(false);
    return shooter.flight!.carpetRun?.ang;
  };
  assert.deepEqual([fly(bomber, { x: 2000, y: 2300 }), fly(second, { x: 2000, y: 2005 })], [Math.PI / 2, 0]);
});
