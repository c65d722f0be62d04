import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { refillFrameLists } from '../../src/match/frame-lists';
import { aiChatEvent } from '../../src/match/opponents/chat/candidates';
import { aiChatHeard } from '../../src/match/opponents/chat/conversation';
import { aiChatFacts } from '../../src/match/opponents/chat/facts';
import { aiChatIntent, aiChatUnitWord } from '../../src/match/opponents/chat/intent';
import { transcript } from '../../src/match/opponents/chat/memory';
import { forbidsBanter } from '../../src/match/opponents/chat/no-banter';
import { aiChatTick } from '../../src/match/opponents/chat/speaking';
import { newOpponent, opponents, type Turn } from '../../src/match/opponents/turn';
import { makeBuilding } from '../../src/match/world/entity';
import type { SeatKey } from '../../src/match/world/match-setup';
import { setOil } from '../../src/match/world/oil';
import { seedChance } from '../../src/match/world/random';
import { clock } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { turnOf } from './fixture';

let red: Turn;
let green: Turn;
let friend: Turn;

/** Red and Green are the player's enemies, and another opponent is on the player's team. */
beforeEach(() => {
  emptyWorld({
    player: { type: 'human', team: 1 },
    player2: { type: 'ai', team: 1 },
    enemy: { type: 'ai', team: 0, name: 'C++ (x' },
    enemy2: { type: 'ai', team: 0 },
  });
  [friend, red, green] = (['player2', 'enemy', 'enemy2'] as const).map((side: SeatKey) => {
    const t = newOpponent(side, 20, 20, 'normal');
    opponents.aiStates.set(side, t);
    makeBuilding('COMMAND_CENTER', 20, 20, side);
    return t;
  });
  refillFrameLists(0);
  clock.gameTime = 100;
});

/** Repeats the lines after long pauses, and returns every kind of answer that the opponents gave. */
function answersTo(lines: string[], toAll = true): Set<string> {
  const answers = new Set<string>();
  for (let seed = 0; seed < 60; seed++) {
    seedChance(seed);
    clock.gameTime += 200;
    for (const line of lines) aiChatHeard('player', line, toAll);
    for (const { side, chat } of [red, green, friend]) {
      for (const { kind, ctx } of chat.pending.splice(0))
        answers.add(`${side} ${kind}${ctx.team ? ' to the team' : ''}`);
    }
  }
  return answers;
}

test('opponents understand chat lines as players mean them', () => {
  const meanings: Record<string, string> = {
    'nice, GG wp': 'gg',
    'too easy': 'boast',
    'not bad': 'praise',
    bad: 'insult',
    'push left': 'command',
    'we should push left': 'other',
    'again ? ?': 'rematch',
    again: 'other',
    'whyd u even nuke me': 'ask_why',
    'what kind of bot are you': 'ask_who',
    'are you a bot': 'bot',
    'where are you': 'ask_where',
    'where are your units': 'question',
    "don't attack me": 'other',
    "how'd you do that": 'question',
    'how many heavy tanks do you have': 'unit',
    ':D': 'emote',
    xd: 'laugh',
    'stopped, tired': 'other',
    '¿qué haces?': 'question',
    '<b onclick=alert(1)>': 'other',
    '': 'other',
  };
  assert.deepEqual(Object.fromEntries(Object.keys(meanings).map((line) => [line, aiChatIntent(line)])), meanings);
  assert.equal(aiChatUnitWord('how many heavy tanks do you have'), 'heavy tanks');
});

test('the game understands every chat line quickly, however long and odd the line is', () => {
  const begun = process.cpuUsage();
  for (const part of ['a', ' ', '? ', 'haha', 'lol', 'why you ', 'again ?', 'your eco ', ':)', 'İ', '😀']) {
    aiChatIntent(part.repeat(20_000));
    forbidsBanter(part.repeat(20_000));
  }
  assert.ok(process.cpuUsage(begun).user < 1e6, 'it must take less than 1 s of processor time');
});

test('the opponent that is spoken to answers, and an ally answers only the team', () => {
  assert.deepEqual(answersTo(['hello']), new Set(['enemy heard_greet', 'enemy2 heard_greet']));
  assert.deepEqual(answersTo(['red, hello']), new Set(['enemy heard_greet']));
  assert.deepEqual(answersTo(['C++ (x hello']), new Set(['enemy heard_greet']));
  assert.deepEqual(answersTo(['where are you? help!'], false), new Set(['player2 heard_ally_help to the team']));
  assert.ok(answersTo(['hi', 'hey', 'hello']).has('enemy heard_repeat'));
});

test('opponents joke about the game, but not about suicide or hatred', () => {
  const grave = [
    ...['kys', 'go kill urself', 'i want to kill myself', 'dont wanna live', 'thinking about suicide'],
    ...["i'm suicidal", 'that guy is suicidal', 'a friend killed himself', 'they should kill themselves'],
    ...[
      'my plan is suicide',
      'the only way out is suicide',
      'what i am going to do is suicide',
      'it was suicide, at 19',
    ],
  ];
  const hateful = ['people from there should all be shot', 'i hate all muslims', 'subhumans'];
  const playful = [
    ...['kill him', 'i hate your tanks', 'suicide drones!', 'nuke yourself', 'a chink in your armour'],
    ...['that push was suicidal', 'we killed ourselves with that nuke', 'attacking over the bridge is suicidal'],
    ...["that's suicide", 'attacking now is suicide', 'his suicide dogs got me', 'it would be suicide to go in there'],
  ];
  assert.deepEqual([...grave, ...hateful, ...playful].filter(forbidsBanter), [...grave, ...hateful]);
});

test('after a line about suicide the opponents are silent for a minute, even about an attack', () => {
  seedChance(1);
  aiChatHeard('player', 'hello red', true);
  assert.equal(aiChatHeard('player', 'i want to kill myself', false), 0);
  const silentFrom = clock.gameTime;
  while (transcript.said.length === 0) {
    clock.gameTime += 1;
    aiChatEvent('enemy', 'killed_hq', { to: 'player' });
    aiChatTick(red);
  }
  assert.ok(clock.gameTime - silentFrom >= 60);
  assert.equal(transcript.said[0].kind, 'killed_hq');
});

test('a player’s next line counts as the answer to an opponent’s question, unless it is a question itself', () => {
  green.chat.askedAt = clock.gameTime - 20;
  assert.equal(aiChatHeard('player', 'sure', true), 1);
  assert.deepEqual(
    green.chat.pending.map(({ kind }) => kind),
    ['heard_answer'],
  );
  red.chat.askedAt = clock.gameTime;
  assert.ok(!answersTo(["who's winning"]).has('enemy heard_answer'));
});

test('an opponent tells the truth about itself, unless its personality exaggerates or hides things', () => {
  makeBuilding('WALL', 8, 8, 'enemy');
  makeBuilding('COMMAND_CENTER', 50, 50, 'player');
  for (const tx of [56, 60]) makeBuilding('BARRACKS', tx, 50, 'player');
  setOil('enemy', 250);
  const tell = (changes: Partial<Turn> = {}) => aiChatFacts(turnOf(red, changes), 'player');

  const { units, buildings, oil, rank, leader, where } = tell();
  assert.deepEqual(
    { units, buildings, oil, rank, leader, where },
    { units: '0', buildings: '1', oil: '250', rank: '2nd', leader: 'Blue', where: 'the north-west' },
  );
  assert.match(tell({ personality: 'aggressive' }).oil!, /^[34]00$/);
  const { oil: hidden, 'oil~': vague } = tell({ personality: 'calm' });
  assert.deepEqual([hidden, vague], [undefined, 'very little']);

  assert.equal(tell().reason, 'you were there');
  red.strategy.valueLostTo.set('enemy2', 900).set('player', 100);
  assert.equal(tell().reason, 'you hit me');
  aiChatHeard('player', 'why are you attacking me, idiot', true);
  assert.equal(tell().reason, 'you insulted me');
  clock.gameTime += 601;
  assert.equal(tell().reason, 'you hit me');
});
