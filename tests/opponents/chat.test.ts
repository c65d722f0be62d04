import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { countDeath } from '../../src/match/combat/death-accounting';
import { refillFrameLists } from '../../src/match/frame-lists';
import { aiChatNameOf } from '../../src/match/opponents/chat/addressees';
import { aiChatEvent } from '../../src/match/opponents/chat/candidates';
import { CHAT_KINDS, type ChatKind } from '../../src/match/opponents/chat/kinds';
import { aiChatFill, aiChatIsTrue, type LineContext } from '../../src/match/opponents/chat/line-choice';
import { type ChatLines, MOOD_LINES, VOICES } from '../../src/match/opponents/chat/lines/library';
import { aiChatWaveLeft } from '../../src/match/opponents/chat/match-events';
import { transcript } from '../../src/match/opponents/chat/memory';
import { aiChatTick } from '../../src/match/opponents/chat/speaking';
import { newOpponent, opponents, type Turn } from '../../src/match/opponents/turn';
import { letOpponentsWatch } from '../../src/match/opponents/watching';
import { type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { hooks } from '../../src/match/world/hooks';
import { seedChance } from '../../src/match/world/random';
import { clock, field, frame, ground, match } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

// ---------------------------------------------------------------- the library

const NAME = 'Wolfeschlegelsteinha + Bergerdorff the Elder';
const DEATH = { home: true, bld: 'Experimental Factory', unit: 'Spider Artillery' };
const FACTS: LineContext = {
  units: '250',
  'units~': 'more than enough',
  buildings: '120',
  oil: '12000',
  'oil~': 'more than enough',
  rank: '2nd',
  leader: NAME,
  goal: 'a missile battery for my base',
  reason: 'you have hurt me more than anyone',
  where: 'the north-east',
};

/** What lines of these kinds may mention besides the listener's name. All other lines may mention only the name. */
const KNOWN: { [kind in ChatKind]?: LineContext } = {
  attacked: { n: 20 },
  attack_launched: { n: 20, ground: true, air: true, proto: true },
  rage_unleashed: { n: 20 },
  breakthrough: { n: 3 },
  carrier_strike: { n: 12 },
  outnumbered: { n: 60 },
  repeat_hit: { n: 5 },
  lost_building: { ...DEATH, again: true },
  lost_unit: DEATH,
  lost_hq: DEATH,
  last_words: DEATH,
  killed_building: DEATH,
  killed_unit: DEATH,
  killed_hq: { home: true, final: true },
  proto_fielded: { name: '', unit: 'Spider Artillery' },
  musing: { name: '' },
  evolved: { name: '' },
  followup: { name: '' },
  heard_unit: { unit: 'heavy tanks' },
};

/** The situations in which a kind of line is said: big and small, at home and away. */
function situationsOf(kind: ChatKind): LineContext[] {
  const facts = kind.startsWith('heard_ask') ? FACTS : KNOWN[kind];
  const ctx: LineContext = { name: NAME, ahead: true, behind: true, ...facts };
  return [ctx, { ...ctx, n: ctx.n && 3, home: ctx.home && false }];
}

test('every chat line fits some situation, and shows no placeholders', () => {
  const pools: [string, ChatLines][] = [...Object.entries(VOICES), ...Object.entries(MOOD_LINES.calm!)];
  for (const [voice, lines] of pools) {
    for (const [kind, pool] of Object.entries(lines) as [ChatKind, readonly string[]][]) {
      const place = `${voice}, ${kind}`;
      assert.ok(
        pool.some((line) => aiChatIsTrue(line, {})),
        `${place} has no line for when nothing is known`,
      );
      assert.equal(new Set(pool).size, pool.length, `${place} has a line twice`);
      for (const line of pool) {
        const ctx = situationsOf(kind).find((situation) => aiChatIsTrue(line, situation));
        assert.ok(ctx, `${place} can never say: ${line}`);
        const text = aiChatFill(line, ctx);
        assert.match(text, /^[ -~]{1,160}$/, place);
        assert.doesNotMatch(text, /[<>&[\]{}]|^ | {2}| $/, place);
      }
    }
  }
});

test('every voice has lines for every common occasion', () => {
  const some: ChatKind[] = ['home_strike', 'escalate_1', 'escalate_2', 'escalate_3', 'rage_unleashed', 'evolved'];
  const everybodys = (Object.keys(CHAT_KINDS) as ChatKind[]).filter((kind) => !some.includes(kind));
  for (const [voice, lines] of Object.entries(VOICES)) {
    assert.deepEqual(
      everybodys.filter((kind) => !lines[kind]),
      [],
      voice,
    );
  }
});

test('a line is said only where it is true, and a name is shown as it is written', () => {
  const cases: [string, LineContext, string | null][] = [
    ['[big] {n} of you!', { n: 15 }, '15 of you!'],
    ['[big] {n} of you!', { n: 14 }, null],
    ['[small] Is that all?', { n: 8 }, null],
    ['[away] So far out.', {}, null],
    ['[away] So far out.', { home: false }, 'So far out.'],
    ['{n} left.', { n: 0 }, '0 left.'],
    ['Hello {name}.', {}, null],
    ['Hello {name}.', { name: '{unit} $& <b>', unit: 'Tank' }, 'Hello {unit} $& <b>.'],
    ['[odd] Never.', {}, null],
  ];
  for (const [line, ctx, text] of cases) assert.equal(aiChatIsTrue(line, ctx) ? aiChatFill(line, ctx) : null, text);
});

// ---------------------------------------------------------------- at the table

let red: Turn;
let purple: Turn;
let green: Turn;

/** Three opponents play against the player and each other. */
beforeEach(() => {
  seedChance(3);
  emptyWorld({ enemy: { type: 'ai' }, enemy2: { type: 'ai' }, player2: { type: 'ai' } });
  match.victoryCondition = 'command';
  field.entities = [];
  clock.gameTime = 100;
  [red, purple, green] = (['enemy', 'enemy2', 'player2'] as const).map((side, i) => {
    makeBuilding('COMMAND_CENTER', 20 + i * 40, 20, side);
    const t = newOpponent(side, 20 + i * 40, 20, 'normal');
    opponents.aiStates.set(side, t);
    return t;
  });
  letOpponentsWatch();
  refillFrameLists(0);
});

/** Destroys a building and returns what each opponent could say about that, and to whom. */
function destroy(victim: Entity, attacker: Entity | null): string[] {
  victim.dead = true;
  countDeath(victim, attacker);
  return [red, purple, green].flatMap(({ side, chat }) =>
    chat.pending.splice(0).map(({ kind, ctx }) => `${side}: ${kind} to ${ctx.to}`),
  );
}

/** Lets the opponents talk for `seconds`, and returns what they said. */
function listen(seconds: number, whatHappens = () => {}): typeof transcript.said {
  const before = transcript.said.length;
  for (let step = 0; step < seconds * 4; step++) {
    clock.gameTime += 0.25;
    whatHappens();
    for (const t of opponents.aiStates.values()) {
      t.now = clock.gameTime;
      aiChatTick(t);
    }
  }
  return transcript.said.slice(before);
}

test('opponents comment on buildings that they lose or destroy', () => {
  const tank = makeUnit('TANK', 900, 900, 'enemy2');
  const loseFactory = (by: Entity = tank) => destroy(makeBuilding('VEHICLE_FACTORY', 30, 30, 'enemy'), by);

  assert.deepEqual(destroy(makeBuilding('WALL', 30, 30, 'enemy'), tank), []);
  assert.deepEqual(loseFactory(), ['enemy: lost_building to enemy2', 'enemy2: killed_building to enemy']);
  assert.deepEqual(loseFactory(), ['enemy: lost_building to enemy2', 'enemy2: killed_building to enemy']);
  assert.deepEqual(loseFactory(), ['enemy: repeat_hit to enemy2', 'enemy2: breakthrough to enemy']);
  assert.deepEqual(loseFactory(), ['enemy: lost_building to enemy2', 'enemy2: killed_building to enemy']);
  purple.chat.insultBy = { side: 'enemy', at: clock.gameTime };
  assert.deepEqual(loseFactory(), ['enemy: repeat_hit to enemy2', 'enemy2: payback to enemy']);
  assert.deepEqual(loseFactory(), ['enemy: lost_building to enemy2', 'enemy2: killed_building to enemy']);
  assert.deepEqual(loseFactory(makeUnit('TANK', 900, 900, 'enemy')), ['enemy: lost_building to null']);
});

test('a wave is announced as an air attack only if it has no ships, and not at all in peace time', () => {
  const [ship, jet] = [makeUnit('DESTROYER', 900, 900, 'enemy'), makeUnit('BOMBER', 900, 900, 'enemy')];
  const announced = (...waves: Unit[][]) => {
    refillFrameLists(0);
    red.units = frame.frameSideUnits.enemy;
    for (const wave of waves) aiChatWaveLeft(red, wave, 'player', false);
    return red.chat.pending.splice(0).map(({ ctx: { n, air } }) => [n, air]);
  };
  assert.deepEqual(announced([jet]), [[1, true]]);
  assert.deepEqual(announced([ship], [jet]), [[2, false]], 'two parts of one wave');
  give(ship, { state: 'moving', waveId: 1 });
  assert.deepEqual(announced([jet]), [[1, false]], 'an earlier wave is still at sea');
  match.peaceTime = 10;
  ground.peaceCells = [];
  assert.deepEqual(announced([jet]), []);
});

test('an opponent that is defeated says last words, and the others comment on them', () => {
  const tank = makeUnit('TANK', 900, 900, 'enemy2');
  const [centre, outpost] = [red.buildings[0], makeBuilding('COMMAND_CENTER', 60, 60, 'enemy')];
  match.victoryCondition = 'buildings';
  assert.deepEqual(destroy(outpost, tank), ['enemy: lost_hq to enemy2', 'enemy2: killed_hq to enemy']);
  match.victoryCondition = 'command';
  assert.deepEqual(destroy(centre, tank), [
    'enemy: last_words to enemy2',
    'enemy2: killed_hq to enemy',
    'player2: rival_fallen to enemy',
  ]);
  const byAccident = destroy(green.buildings[0], null);
  assert.deepEqual(byAccident, ['enemy2: rival_fallen to player2', 'player2: last_words to null']);
  red.chat.tickAt = clock.gameTime + 0.4;
  aiChatEvent('enemy', 'last_words');
  aiChatTick(red);
  assert.equal(transcript.said.at(-1)?.kind, 'last_words', 'last words are said at once: the match may end now');
  const said = listen(200, () => aiChatEvent('enemy', 'attacked'));
  assert.ok(!said.some(({ side }) => side === 'enemy'));
});

test('opponents pause between chat lines, never repeat one, and all get their turn', () => {
  const said = listen(1800, () => {
    for (const t of [red, purple, green]) aiChatEvent(t.side, clock.gameTime % 2 ? 'attacked' : 'killed_unit');
  });
  const pauses = said.slice(1).map(({ at }, i) => at - said[i].at);
  const unasked = pauses.filter((_, i) => !['followup', 'reply'].includes(said[i + 1].kind));
  assert.ok(Math.min(...unasked) >= 12);
  assert.equal(new Set(said.map(({ line }) => line)).size, said.length);
  for (const { side } of [red, purple, green]) assert.ok(said.filter((line) => line.side === side).length > 5);
});

test('an opponent that is taunted answers once, a moment later', () => {
  const isOver = () => transcript.said.some(({ kind }) => kind === 'taunt');
  const said = listen(60, () => isOver() || aiChatEvent('enemy', 'taunt', { to: 'enemy2' }));
  const [taunt, reply, ...more] = said.filter(({ kind }) => kind !== 'followup' && kind !== 'match_start');
  assert.deepEqual([taunt.side, reply.side, reply.kind], ['enemy', 'enemy2', 'reply']);
  assert.ok(reply.at - taunt.at >= 4 && reply.at - taunt.at < 5);
  assert.ok(!more.some(({ kind }) => kind === 'reply'));
});

test('an opponent calls its attacker by name, never itself', () => {
  const lines: string[] = [];
  hooks.aiChatShow = (side, text) => side === 'enemy' && lines.push(text);
  listen(900, () => aiChatEvent('enemy', 'attacked', { to: 'enemy2' }));
  const isNamed = (['enemy', 'enemy2'] as const).map((side) =>
    lines.some((line) => line.includes(aiChatNameOf(side)!)),
  );
  assert.deepEqual(isNamed, [false, true]);
});

test('what is said to the team is shown to the team alone', () => {
  const shown: string[] = [];
  const sent: boolean[] = [];
  hooks.aiChatShow = (side) => shown.push(side);
  hooks.sendAiChat = (_side, _text, toTeam) => sent.push(toTeam);
  match.isMultiplayer = true;
  red.chat.pending.push({ kind: 'heard_ally', ctx: { to: 'enemy2', team: true }, at: clock.gameTime, talk: true });
  purple.chat.pending.push({ kind: 'heard_greet', ctx: { to: 'player' }, at: clock.gameTime, talk: true });
  listen(1);
  match.isMultiplayer = false;
  assert.deepEqual([shown, sent], [['enemy2'], [true, false]]);
});
