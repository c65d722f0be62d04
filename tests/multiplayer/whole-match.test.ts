import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { Building, Entity } from '../../src/match/world/entity';
import type { Fields } from '../../src/match/world/fields';
import { T_WATER } from '../../src/match/world/match-setup';
import { type End, type Ends, joinEnds, loadMatch } from './ends';

const SIDE = 'player2';
/** As progress, this finishes any work at once; as damage, it destroys anything. */
const SOON = 1e6;

let { host, guest, line, play } = {} as Ends;
/** What the guest has read, heard and been shown. */
let told: string[];
/** The sides whose shells the guest has seen. */
let shooters: Set<string>;

beforeEach(async () => {
  ({ host, guest, line, play } = await joinEnds());
  line.delayMs = 50;
  told = [];
  shooters = new Set();
  guest.hooks.showNotification = (text) => told.push(text);
  guest.hooks.showEndScreen = (isWon) => told.push(`won: ${isWon}`);
  Object.assign(guest.page, {
    setGameSpeed: (speed: number) => Object.assign(guest.clock, { timeScale: speed }),
    applyPause: (isPaused: boolean, by = '') => {
      guest.clock.gamePaused = isPaused;
      told.push(`${isPaused ? 'paused' : 'resumed'} ${by}`);
    },
    addMinimapPing: (x: number, y: number, side: string) => told.push(`ping ${x} ${y} ${side}`),
    mpChatReceive: ({ text }: { text: string }) => told.push(`chat ${text}`),
  });
  host.page.applyPause = (isPaused) => Object.assign(host.clock, { gamePaused: isPaused });
});

/** Runs the host's match for some seconds, while the guest's picture follows. */
function watch(seconds: number): void {
  for (let pass = 0; pass < seconds * 50; pass++) {
    play(20);
    if (!guest.clock.gamePaused) guest.showPass();
    for (const { side } of guest.field.shells) shooters.add(side);
  }
}

test('a guest sees and hears all that happens in the host’s match, and still does after a reload of the page', () => {
  const make = (type: Parameters<End['make']>[0], fields?: Fields) => host.make(type, SIDE, fields);
  for (let i = 0; i < 12; i++) make('POWER_PLANT');
  const site = make('BARRACKS', { constructing: true, constructProgress: 0 }) as Building;
  const ruin = make('RADAR') as Building;
  const sold = make('RADAR') as Building;
  const radar = make('RADAR', { upgrading: true, pendingUpgradeLevel: 2 });
  const lab = make('TECH_CENTER', { researchKey: 'samRange' });
  const hurt = make('RADAR');
  const barracks = make('BARRACKS', { trainQueue: ['MEDIC'], rallyPoint: null });
  const launcher = make('TACTICAL_LAUNCHER', { ammo: 2 });
  const [victim, veteran, irradiated] = [make('TANK'), make('TANK'), make('INFANTRY')];
  const far = host.make('TANK', 'enemy', { x: 4500, y: 4500 });
  const scouted = host.make('TANK', 'enemy', { x: veteran.x + 60, y: veteran.y });
  for (const one of [veteran, scouted]) one.hp = one.maxHp = SOON;
  const driver = make('TANK');

  const on = (end: End, { id }: Entity) => end.getById(id);
  const seat = (end: End) => end.sides.techResearch[SIDE];
  /** Everything that the guest must see, and how to read it from either machine. */
  const shows: Record<string, (end: End) => unknown> = {
    'that a building is finished': (end) => on(end, site)?.constructing,
    'that a building is destroyed': (end) => on(end, ruin)?.dead ?? true,
    'that a building is sold': (end) => on(end, sold)?.dead ?? true,
    'that the way is free where a building stood': (end) =>
      [site, ruin, sold].map(({ tx, ty }) => end.isWalkable(tx, ty, 'land')),
    'a building’s new level': (end) => on(end, radar)?.upgradeLevel,
    'that a building is repaired': (end) => Math.round(on(end, hurt)!.hp),
    'finished research': (end) => [seat(end).samRange, on(end, lab)?.researchKey],
    'a trained unit': (end) => end.field.entities.filter(({ type }) => type === 'MEDIC').length,
    'the death of a unit': (end) => on(end, victim)?.dead ?? true,
    'a veteran’s rank': (end) => on(end, veteran)?.vetLevel,
    'the fallout around a unit': (end) => end.field.radiationClouds.map(({ radius }) => radius),
    'the missiles of the own side': (end) => end.field.missiles.length,
    'an empty launcher': (end) => on(end, launcher)?.ammo,
    'the speed of the match': (end) => end.clock.timeScale,
    'the power of the base': (end) => [end.powerOf(SIDE).supply, end.powerOf(SIDE).draw],
    'the oil': (end) => end.getOil(SIDE),
  };
  const look = (end: End) => Object.entries(shows).map(([name, show]) => [name, JSON.stringify(show(end))]);
  const compare = (when: string) => {
    const truth = new Map(look(host) as [string, string][]);
    const lost = look(guest).filter(([name, value]) => value !== truth.get(name));
    assert.deepEqual(lost, [], `${when}, the guest doesn’t see this`);
    assert.deepEqual([on(guest, far), on(guest, scouted)?.type], [null, 'TANK'], `${when}, enemies in sight only`);
  };

  watch(1.5);
  compare('before anything has happened');
  const before = look(host);

  Object.assign(site, { constructProgress: SOON });
  host.doDamage(ruin, SOON);
  guest.giveOrder({ action: 'SELL', buildingId: sold.id });
  radar.upgradeTimer = lab.researchTimer = barracks.trainTimer = SOON;
  host.doDamage(victim, SOON);
  Object.assign(hurt, { hp: hurt.maxHp / 2, repairing: true });
  veteran.vetLevel = 2;
  const { x, y } = irradiated;
  const cloud = { x, y, radius: 60, damage: 1, duration: 99, age: 0, dotTimer: 0, seed: 1, attackerId: 0 };
  host.field.radiationClouds.push({ ...cloud, side: 'enemy', nuke: true });
  const target = { wx: launcher.x, wy: launcher.y + 1270 };
  guest.giveOrder({ action: 'TACTICAL', launcherIds: [launcher.id], ...target });
  guest.giveOrder({ action: 'MOVE', unitIds: [driver.id], wx: driver.x, wy: driver.y + 200 });
  host.clock.timeScale = 0.5;
  watch(3);
  const same = look(host).filter(([name, value], i) => value === before[i][1]);
  assert.deepEqual(same, [], 'this has not happened on the host');
  compare('afterwards');
  assert.ok(guest.field.tracks.length > 0, 'the guest sees no tracks behind a tank');
  assert.ok(shooters.has('enemy'), 'the guest sees no shells of an enemy in sight');

  for (const { type, tx, ty } of [ruin, sold]) {
    const { refusal } = guest.giveOrder({ action: 'BUILD', btype: type, tx, ty });
    assert.equal(refusal, null, 'a guest can’t build where a building stood before');
  }
  host.field.radiationClouds = [];
  watch(1.5);
  compare('after building on the ruins');
  const news = [
    'Barracks complete!',
    'Building sold (+⛽150)',
    'Long Range SAM Lv.1 researched!',
    'Medic ready!',
    'Radar upgraded to Lv.2!',
    'Unit/building lost!',
    'Unit/building lost!',
  ];
  assert.deepEqual(told.splice(0).sort(), news, 'what the guest has read');

  host.onMpMessage({ type: 'PLAYER_DISCONNECTED', side: SIDE });
  loadMatch(guest, SIDE);
  guest.ground.tileMap!.fill(T_WATER);
  watch(0.5);
  host.onMpMessage({ type: 'PLAYER_RECONNECTED', side: SIDE });
  guest.mpSend({ type: 'CMD', action: 'RESYNC_REQUEST', needMap: true });
  watch(2);
  compare('after a reload of the page');
  assert.ok(guest.isWalkable(ruin.tx - 1, ruin.ty, 'land'), 'the player who is back has the host’s ground');
  told = [];

  host.mpSendPing(300, 400);
  host.mpSend({ type: 'CHAT', text: 'Hello' });
  host.giveOrder({ action: 'OIL_TRANSFER', amount: 100, target: SIDE });
  host.mpSetPause('player');
  watch(0.2);
  host.mpSetPause(null);
  watch(0.2);
  for (const one of host.field.entities)
    if (one.type === 'COMMAND_CENTER' && one.side === SIDE) host.doDamage(one, SOON);
  watch(1.5);
  const figures = structuredClone(host.sides.gameStats[SIDE]);
  host.announceResult(host.teamKeyOf(host.getSlot('player')));
  watch(0.2);
  const name = host.getSlot('player')!.name;
  const words = [
    'ping 300 400 player',
    'chat Hello',
    `${name} sent you 100 oil!`,
    `paused Paused by ${name}`,
    'resumed ',
    'Unit/building lost!',
    'Your command center is lost — you are eliminated. The match continues without you.',
    'won: false',
  ];
  assert.deepEqual(told, words, 'what the guest hears from others');
  assert.deepEqual(guest.sides.gameStats[SIDE], figures, 'the figures of the result');
});
