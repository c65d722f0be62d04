import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeUnit } from '../../src/match/world/entity';
import { field, pointer } from '../../src/match/world/state';
import { hand } from '../../src/page/input/armed';
import { arm, cancelArmed, dropArmedDrag, followMouse, pressArmed, releaseArmed } from '../../src/page/input/arming';
import { toolbox } from '../../src/page/sandbox/toolbox';
import { useToolKey } from '../../src/page/sandbox/tools';
import { startSandbox } from '../sandbox/ground';
import { keyDown } from './keys';

beforeEach(() => {
  startSandbox();
  Object.assign(pointer, { mouseOnCanvas: true });
});

type Place = { x: number; y: number };

function press(at: Place): void {
  Object.assign(pointer.mouseWorld, at);
  pressArmed(at, false);
}

function dragTo(at: Place): void {
  Object.assign(pointer.mouseWorld, at);
  followMouse();
}

const army = () => field.entities.filter(({ dead, side }) => !dead && side !== 'neutral');

test('a drag places buildings evenly, however fast it is, and the tool stays active', () => {
  arm({ kind: 'spawn', entityType: 'BUNKER' });
  press({ x: 1000, y: 1000 });
  dragTo({ x: 1960, y: 1000 });
  releaseArmed(false);
  dragTo({ x: 1000, y: 2000 });
  const places = army().map(({ x }) => x);
  assert.equal(places.length, 11);
  assert.ok(
    places.every((x, i) => i === 0 || x - places[i - 1] === 96),
    places.join(),
  );
  assert.equal(hand.armed?.kind, 'spawn');
});

test('a dragged unit goes back unless the player drops it', () => {
  const home = { x: 1000, y: 1000 };
  const there = { x: 1500, y: 1200 };
  const endings: [name: string, end: () => void, stays: boolean][] = [
    ['let go', () => releaseArmed(false), true],
    ['Escape', cancelArmed, false],
    ['another tool', () => arm({ kind: 'kill' }), false],
    ['another window', dropArmedDrag, false],
  ];
  for (const [name, end, stays] of endings) {
    const tank = makeUnit('TANK', home.x, home.y, 'enemy');
    arm({ kind: 'grab' });
    press(home);
    dragTo(there);
    assert.equal(tank.x, there.x);
    end();
    assert.deepEqual({ x: tank.x, y: tank.y }, stays ? there : home, name);
    tank.dead = true;
  }
});

test('the delete tool removes one unit with a click, all units in a box, and none when the mouse is outside the map', () => {
  for (const x of [1000, 1100, 1200]) makeUnit('TANK', x, 1000, 'enemy');
  const drag = (from: Place, to: Place) => {
    press(from);
    dragTo(to);
    releaseArmed(false);
    return army().length;
  };
  arm({ kind: 'delete' });
  pointer.mouseOnCanvas = false;
  assert.equal(drag({ x: 1000, y: 1000 }, { x: 1003, y: 1000 }), 3);
  pointer.mouseOnCanvas = true;
  assert.equal(drag({ x: 1000, y: 1000 }, { x: 1003, y: 1000 }), 2);
  assert.equal(drag({ x: 1300, y: 900 }, { x: 1000, y: 1100 }), 0);
});

test('Alt with a tool’s key picks up that tool or puts it away, once for each press', () => {
  toolbox.lastType = null;
  const cases: [code: string, modifiers: object, isUsed: boolean, kind: string | undefined][] = [
    ['Digit3', { shiftKey: true }, true, 'strike'],
    ['KeyS', { repeat: true }, true, 'strike'],
    ['KeyS', { ctrlKey: true }, false, 'strike'],
    ['KeyQ', {}, false, 'strike'],
    ['KeyS', {}, true, undefined],
    ['KeyR', {}, true, undefined],
    ['KeyX', {}, true, 'delete'],
  ];
  for (const [code, modifiers, isUsed, kind] of cases) {
    assert.equal(useToolKey(keyDown('', { code, altKey: true, ...modifiers })), isUsed, code);
    assert.equal(hand.armed?.kind, kind, code);
  }
});
