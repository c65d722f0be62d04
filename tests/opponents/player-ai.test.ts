import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { dbgSetPlayerAIType, dbgTogglePlayerAI, isPlayerAIOn, playerAIType } from '../../src/match/opponents/takeover';
import { opponents } from '../../src/match/opponents/turn';
import { stepHeadlessMatch } from '../../src/match/step';
import { hooks } from '../../src/match/world/hooks';
import { getLocalSlot } from '../../src/match/world/seats';
import { field, match } from '../../src/match/world/state';
import { openMeadow } from '../every-order';

let said: string[];

beforeEach(() => {
  openMeadow();
  said = [];
  hooks.showNotification = (text) => said.push(text);
});

function play(seconds: number): void {
  for (let i = seconds * 60; i > 0; i--) stepHeadlessMatch();
}

test("a computer plays the player's side on request, changes its personality at once, and gives the side back", () => {
  const own = () => field.entities.filter(({ side, dead }) => side === 'player' && !dead).length;
  dbgSetPlayerAIType('aggressive');
  dbgTogglePlayerAI();
  play(40);
  const built = own();
  assert.ok(built > 3, `it has built: ${built}`);
  dbgSetPlayerAIType('evolving');
  const t = opponents.aiStates.get('player')!;
  assert.deepEqual([t.personality, t.military.aggression, t.evolve?.stage], ['newbie', 0.1, 0]);

  dbgTogglePlayerAI();
  assert.equal(isPlayerAIOn(), false);
  assert.equal(playerAIType(), 'evolving');
  const { phaseTimer } = t;
  play(1);
  assert.equal(t.phaseTimer, phaseTimer);
  assert.equal(said.includes('Player AI disabled'), true);
});

test('the Player AI switch says why it stays as it is', () => {
  const cases: [prepare: () => void, why: RegExp, isOn: boolean][] = [
    [() => Object.assign(match, { isMultiplayer: true, isHost: false }), /host/, false],
    [
      () => {
        dbgTogglePlayerAI();
        getLocalSlot()!.type = 'ai';
      },
      /cannot be turned off/,
      true,
    ],
    [() => (field.entities = []), /needs a Command Center/, false],
  ];
  for (const [prepare, why, isOn] of cases) {
    openMeadow();
    prepare();
    dbgTogglePlayerAI();
    assert.match(said.at(-1)!, why);
    assert.equal(isPlayerAIOn(), isOn);
    Object.assign(match, { isMultiplayer: false });
  }
});
