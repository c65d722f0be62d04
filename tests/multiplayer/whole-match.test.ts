import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import type { Building, Entity, Unit } from '../../src/match/world/entity';
import type { Fields } from '../../src/match/world/fields';
import { distBetween, turnBetween } from '../../src/match/world/geometry';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { type End, type Ends, joinEnds, loadMatch } from './ends';
import { TYPES } from './great-battle';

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
  guest.hooks.playMissileIncoming = () => told.push('the alarm');
  host.listen(() => {});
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
    // A guest sees no smoke behind shells, so the host lays none here.
    for (const shell of host.field.shells) shell.smokeTimer = Number.NEGATIVE_INFINITY;
    if (!guest.clock.gamePaused) guest.showPass(0.02);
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
  const wreck = host.make('TANK', 'enemy', { x: 4500, y: 800 });
  host.make('NUCLEAR_PLANT', 'player');
  const silo = host.make('MISSILE_LAUNCHER', 'player', { upgradeLevel: 2 });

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
    'the missiles of the own side': (end) => end.field.missiles.filter(({ side }) => side === SIDE).length,
    'an empty launcher': (end) => on(end, launcher)?.ammo,
    'the speed of the match': (end) => end.clock.timeScale,
    'the power of the base': (end) => [end.powerOf(SIDE).supply, end.powerOf(SIDE).draw],
    'the oil': (end) => end.getOil(SIDE),
    'the standings': (end) => end.currentStandings().map((row) => ({ ...row, local: null })),
  };
  const look = (end: End) => Object.entries(shows).map(([name, show]) => [name, JSON.stringify(show(end))]);
  const compare = (when: string) => {
    const truth = new Map(look(host) as [string, string][]);
    const lost = look(guest).filter(([name, value]) => value !== truth.get(name));
    assert.deepEqual(lost, [], `${when}, the guest doesn’t see this`);
    assert.deepEqual([on(guest, far), on(guest, scouted)?.hp], [null, scouted.hp], `${when}, enemies in sight only`);
  };

  watch(1.5);
  compare('before anything has happened');
  const before = look(host);

  Object.assign(site, { constructProgress: SOON });
  host.doDamage(ruin, SOON);
  guest.giveOrder({ action: 'SELL', buildingId: sold.id });
  radar.upgradeTimer = lab.researchTimer = barracks.trainTimer = SOON;
  for (const one of [victim, wreck]) host.doDamage(one, SOON);
  Object.assign(hurt, { hp: hurt.maxHp / 2, repairing: true });
  veteran.vetLevel = 2;
  const { x, y } = irradiated;
  const cloud = { x, y, radius: 60, damage: 1, duration: 99, age: 0, dotTimer: 0, seed: 1, attackerId: 0 };
  host.field.radiationClouds.push({ ...cloud, side: 'enemy', nuke: true });
  const target = { wx: launcher.x, wy: launcher.y + 1270 };
  guest.giveOrder({ action: 'TACTICAL', launcherIds: [launcher.id], ...target });
  guest.giveOrder({ action: 'MOVE', unitIds: [driver.id], wx: driver.x, wy: driver.y + 200 });
  host.giveOrder({ action: 'MISSILE', launcherIds: [silo.id], wx: silo.x, wy: silo.y + 1500 });
  host.clock.timeScale = 0.5;
  watch(4.5);
  const same = look(host).filter(([name, value], i) => value === before[i][1]);
  assert.deepEqual(same, [], 'this has not happened on the host');
  compare('afterwards');
  assert.ok(guest.field.tracks.length > 0, 'the guest sees no tracks behind a tank');
  assert.ok(shooters.has('enemy'), 'the guest sees no shells of an enemy in sight');

  const blasts: number[] = [];
  guest.hooks.playExplosion = (x) => blasts.push(x);
  Object.assign(driver, { x: wreck.x + 60, y: wreck.y });
  watch(0.5);
  assert.equal(on(guest, wreck)?.dead, true, 'the guest’s tank finds the wreck of an enemy');
  assert.ok(!blasts.some((x) => Math.abs(x - wreck.x) < 50), 'an old wreck explodes again when the guest finds it');

  for (const { type, tx, ty } of [ruin, sold]) {
    const { refusal } = guest.giveOrder({ action: 'BUILD', btype: type, tx, ty });
    assert.equal(refusal, null, 'a guest can’t build where a building stood before');
  }
  host.field.radiationClouds = [];
  watch(4.5);
  compare('after building on the ruins');
  const news = [
    'Barracks complete!',
    'Building sold (+⛽150)',
    'Long Range SAM Lv.1 researched!',
    'Medic ready!',
    'Radar upgraded to Lv.2!',
    'Unit/building lost!',
    'Unit/building lost!',
    'the alarm',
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
  const figures = structuredClone([host.sides.gameStats[SIDE], host.sides.slotOil]);
  host.announceResult(host.teamKeyOf(host.getSlot('player')));
  host.clock.gameOver = true;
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
  assert.deepEqual([guest.sides.gameStats[SIDE], guest.sides.slotOil], figures, 'the figures of the result');
});

/** Each armed type fights in its own field, this many px wide. The fields from row `SEA_ROW` on are sea, for ships. */
const FIELD_PX = 520;
const FIELDS_IN_ROW = 9;
const SEA_ROW = 8;
/** An effect seen in fewer looks than this may come from a neighbouring field. */
const SURE = 3;
const STRIKES = {
  MISSILE_LAUNCHER: 'MISSILE',
  SHADOW_LAUNCHER: 'SHADOW_DRONE',
  TACTICAL_LAUNCHER: 'TACTICAL',
} as const;

test('a guest sees and hears every weapon that its host sees and hears', () => {
  const defs = { ...UDEF, ...BDEF };
  const isShip = (type: UnitType | BuildingType) => 'moveType' in defs[type] && defs[type].moveType === 'sea';
  const armed = TYPES.filter((type) => defs[type].attackType !== 'none');
  const army = armed.filter((type) => !isShip(type));
  const fields = [...army, ...Array(SEA_ROW * FIELDS_IN_ROW - army.length).fill('far away'), ...armed.filter(isShip)];
  /** Host and guest, each with the number of looks in which an effect was there. A sound counts as `SURE` looks. */
  const [there, here] = [host, guest].map((end) => {
    const looks = new Map<string, number>();
    const note = (what: string, x: number, y: number, count: number) => {
      const name = `${fields[FIELDS_IN_ROW * Math.floor(y / FIELD_PX) + Math.floor(x / FIELD_PX)]}: ${what}`;
      looks.set(name, (looks.get(name) ?? 0) + count);
    };
    // A guest plays a sniper’s shot through `playShot`, with the same recording.
    end.listen((sound, x, y) => note(sound.replace('playSniperShot', 'playShot'), x, y, SURE));
    Object.assign(end.view, { viewW: 5000, viewH: 5000 });
    return { end, looks, note };
  });

  host.ground.tileMap!.fill(T_WATER, host.ground.MAP_W * Math.floor((SEA_ROW * FIELD_PX) / TILE));
  host.match.mpAllowCheats = true;
  host.cheats.revealSides.add(SIDE);
  for (let i = 0; i < 30; i++) host.make('POWER_PLANT', SIDE, { x: 4900, y: 100 });
  const strong = { hp: SOON, maxHp: SOON };
  const duels = armed.map((type) => {
    const place = fields.indexOf(type);
    const x = FIELD_PX * ((place % FIELDS_IN_ROW) + 0.3);
    const y = FIELD_PX * (Math.floor(place / FIELDS_IN_ROW) + 0.4);
    const one = host.make(type, SIDE, { ...strong, x, y, deployed: true, upgradeLevel: 3, ammo: 4 });
    const preys = [isShip(type) ? 'BATTLESHIP' : 'MEGA_TANK', 'HELICOPTER'] as const;
    return { one, preys: preys.map((prey, i) => host.make(prey, 'enemy', { ...strong, x: x + 200, y: y + 100 * i })) };
  });
  watch(1);
  for (const { one, preys } of duels) {
    const action = STRIKES[one.type as keyof typeof STRIKES];
    if (action) guest.giveOrder({ action, launcherIds: [one.id], wx: one.x, wy: 3500 });
    else preys.find(({ id }) => !guest.giveOrder({ action: 'ATTACK', unitIds: [one.id], targetId: id }).refusal);
  }
  for (let look = 0; look < 100; look++) {
    watch(0.1);
    for (const { end, note } of [there, here]) for (const { type, x, y } of end.field.effects) note(type, x, y, 1);
  }
  const lost = [...there.looks].filter(([what, looks]) => looks >= SURE && !here.looks.has(what));
  assert.deepEqual(lost, []);

  for (const { one } of duels) {
    // Planes fly on while a snapshot is under way.
    if (one.isBuilding || one.def.fixedWing) continue;
    const shown = guest.getById(one.id) as Unit;
    assert.ok(distBetween(shown, one) < 15, `the guest sees ${one.type} in another place`);
    for (const part of ['facingAngle', 'turretAngle'] as const)
      assert.ok(Math.abs(turnBetween(shown[part], one[part])) < 0.3, `the guest sees another ${part} of ${one.type}`);
  }
});
