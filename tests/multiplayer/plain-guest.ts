/*
 * A guest as somebody else could write it. It shares no code with the game and knows the wire format only from the
 * tables below. If it can't read a frame or finds an unknown name, the format has changed for all such guests.
 */

type Members = { [member: string]: unknown };

export interface PlainFrame {
  header: Members;
  entities: Members[];
  keep: number[];
  missiles?: Members[];
  bombs?: Members[];
  shells?: Members[];
}

const SIDES = ['player', 'player2', 'player3', 'player4', 'enemy', 'enemy2', 'enemy3', 'enemy4'];
const STATES = ['idle', 'moving', 'attacking', 'attackground', 'patrol', 'docked', 'garrisoned'];
const PHASES = ['rising', 'turning', 'boost', 'cruising', 'cruise', 'coast', 'dive', 'split'];
// biome-ignore format: a list
export const KINDS = [
  'CIVILIAN', 'RABBIT', 'SHEEP', 'DEER', 'INFANTRY', 'RANGER', 'SNIPER', 'ENGINEER', 'MEDIC', 'ROCKET_LAUNCHER',
  'GRENADIER', 'MORTAR', 'ROBOT_DOG', 'BASTION', 'TANK', 'APC', 'ANTIAIR', 'HEAVY_TANK', 'ARTILLERY', 'SCOUT',
  'TESLA_TANK', 'SCUD', 'HIMARS', 'SENTINEL', 'MOBILE_RADAR', 'PRISM_TANK', 'HELICOPTER', 'FIGHTER', 'BOMBER',
  'GUNSHIP', 'HARPOON', 'SPY_DRONE', 'DRONE_CARRIER', 'MINI_DRONE', 'SHADOW_DRONE', 'THUNDERHAWK', 'DEATHRAY',
  'SPIDER_ARTILLERY', 'MEGA_TANK', 'ZEUS_SUB', 'SUBMARINE', 'DESTROYER', 'BATTLESHIP', 'PT_BOAT', 'ACV', 'AEGIS',
  'AIRCRAFT_CARRIER', 'DREADNOUGHT', 'STEALTH_BOMBER', 'AWACS', 'RAPIER', 'B2',
  'COMMAND_CENTER', 'OIL_PLATFORM', 'OIL_DERRICK', 'POWER_PLANT', 'NUCLEAR_PLANT', 'BARRACKS', 'VEHICLE_FACTORY',
  'AIRFIELD', 'NAVAL_DOCK', 'GUN_TURRET', 'AA_TURRET', 'SAM_TOWER', 'TESLA_COIL', 'MISSILE_LAUNCHER',
  'SHADOW_LAUNCHER', 'TACTICAL_LAUNCHER', 'MISSILE_SHIELD', 'RADAR', 'BUNKER', 'ARTILLERY_TOWER',
  'EXPERIMENTAL_FACTORY', 'WALL', 'TECH_CENTER',
];

/** Every member that a header may have, in the order in which they are sent. */
// biome-ignore format: a list
export const HEADER = [
  'type', '_ht', 'removed', 'full', 'slotOil', 'techResearch', 'tileMap', 'mapSeed', 'moreOcean', 'islandMaps',
  'islandP1X', 'islandP1Y', 'islandP2X', 'islandP2Y', 'islandSlotPos', 'islandBasePos', 'seaOil', 'gameTime',
  'timeScale', 'impacts', 'attacks', 'elimTeams', 'radClouds', 'reset', 'seq', '_stateHash',
];

/** Every member that an entity's record may have. */
// biome-ignore format: a list
export const MEMBERS: ReadonlySet<string> = new Set([
  'id', 'type', 'x', 'y', 'hp', 'side', 'state', 'facingAngle', 'isBuilding', 'dead', 'vx', 'vy', 'ammo', 'targetId', 'kills',
  'vetLevel', 'mh', 'homeBaseId', 'deckSlot', '_salvoLeft', '_salvoReloading', '_salvoReloadPct', 'turretAngle',
  'turretAngle2', 'cw', 'ammoReloadTimer', 'interceptCooldown', 'attackTimer2', 'targetId2', 'icNet', 'dta', 'dtr',
  '_dk', '_dox', '_doy', '_dp', '_dvx', '_dvy', '_dz', '_dvz', 'deadTimer', '_cm', '_cf', '_cvx', '_cvy', '_cs', '_cb', '_ct',
  '_sm', '_sd', '_sl', '_slr', '_sb', '_st', 'kd', 'ks', 'constructing', 'constructProgress', 'trainQueue', 'trainTimer',
  'powered', 'rallyPoint', 'rallyPath', 'ao', 'upgradeLevel', 'upgrading', 'upgradeTimer', 'repairing', 'repairTimer',
  'researchKey', 'researchQueue', 'researchTimer', 'garrisoned', 'ammoQueue', 'doorOpenTimer', 'lastAttackAngle',
  'attackTimer', 'sq', 'ta', 'wq', 'himarsDeployed', 'radarDeployed', 'sentinelDeployed', 'scudDeployed', 'deployPhase',
  'deployProgress', 'weaponsHold', 'subSurfaced', 'subDivePhase', 'subDiveProgress', 'subMissileLoaded', 'zl', 'zr', 'tl',
  'droneIds', 'carrierId', 'al', 'fl', 'ch', 'droneSpawnTimer', 'cargo', 'cargoType', 'samAmmo', 'bsa', 'bsr', 'cwa', 'ds',
  'pc', 'pg', 'afh', 'fu', 'rb', 'nb', 'aw', 'awr', 'a2', 'cb', 'sw', 'rp',
]);

type Field = [name: string, form: number | 'side' | 'phase' | 'flag'];

const scaled = (scale: number, ...names: string[]): Field[] => names.map((name) => [name, scale]);
const flags = (...names: string[]): Field[] => names.map((name) => [name, 'flag']);
const FALL: Field[] = [
  ...scaled(1, 'x', 'y', 'tx', 'ty', 'startX', 'startY'),
  ['side', 'side'],
  ...scaled(100, 'life', 'travel'),
];
// biome-ignore format: a list
const MISSILE: Field[] = [
  ...scaled(1, 'x', 'y'), ...scaled(100, 'vx', 'vy'), ...scaled(1000, 'angle'), ['side', 'side'],
  ...scaled(100, 'age', 'smokeTimer', 'speed'), ['phase', 'phase'],
  ...flags('infantryRocket', 'siloMissile', 'siloUpgraded', 'siloNuke', 'scudMissile', 'himarsRocket', 'subMissile'),
  ...flags('subTorpedo', 'navalMissile', 'destroyerMissile', 'torpedoMissile', 'fighterMissile', 'destroyerAA'),
  ...flags('spiderBlack', 'interceptor', 'vlsIntercept', 'battleshipMissile', 'zeusMissile', 'coldLaunch'),
  ...flags('tacticalMissile', 'airLaunched', 'siloSplitter', 'splitNuke', 'splitConv', 'a2aLong', 'a2aShort'),
  ...scaled(1, 'attackerId', 'homingTargetId'),
];
const BOMB = [...FALL, ...flags('torpedoBomb', 'moab')];
const SHELL = [...FALL, ...scaled(100, 'arcH'), ...flags('isGrenade', 'tankShell', 'heavyTankShell')];

/** Reads a frame to its last byte; `fullHp` says how many hit points each kind has. */
export function readPlainly(frame: Uint8Array, fullHp: (kind: string) => number): PlainFrame {
  const bytes = Buffer.from(frame.buffer, frame.byteOffset, frame.length);
  let at = 5;
  const take = (length: number) => {
    at += length;
    return at - length;
  };
  const u8 = () => bytes.readUInt8(take(1));
  const u16 = () => bytes.readUInt16LE(take(2));
  const i16 = () => bytes.readInt16LE(take(2));
  const u32 = () => bytes.readUInt32LE(take(4));
  const f64 = () => bytes.readDoubleLE(take(8));
  const json = (length: number) => JSON.parse(bytes.toString('utf8', take(length), at));
  const list = <Item>(read: () => Item) => Array.from({ length: u32() }, read);
  const px = () => Math.round(bytes.readFloatLE(take(4)) * 10) / 10;

  const readEntity = () => {
    const id = u32();
    const word = u16();
    const side = u8();
    const form = u8();
    const flags = u8();
    const type = KINDS[word & 0x1fff];
    const [short, hpForm] = form === 255 ? [false, 0] : [(form & 32) !== 0, (form >> 3) & 3];
    const one: Members = { id, type, x: short ? u16() / 10 : px(), y: short ? u16() / 10 : px() };
    one.hp = hpForm === 2 ? fullHp(type) : hpForm === 1 ? u16() : f64();
    one.side = side === 254 ? 'neutral' : SIDES[side];
    one.facingAngle = i16() / 100;
    one.isBuilding = (flags & 2) !== 0;
    if (form !== 255) one.state = STATES[form & 7];
    if (flags & 1) one.dead = true;

    const slot = (isThere: number, name: string, read: () => unknown) => {
      if (isThere) one[name] = read();
    };
    slot(flags & 8, 'vx', () => i16() / 10);
    slot(flags & 16, 'vy', () => i16() / 10);
    slot(flags & 32, 'ammo', u16);
    slot(flags & 64, 'targetId', u32);
    const flags2 = flags & 128 ? u8() : 0;
    slot(flags2 & 1, 'kills', u16);
    slot(flags2 & 2, 'vetLevel', u8);
    slot(flags2 & 4, 'mh', f64);
    slot(flags2 & 8, 'homeBaseId', () => null);
    slot(flags2 & 16, 'homeBaseId', u32);
    slot(flags2 & 32, 'deckSlot', () => null);
    slot(flags2 & 64, 'deckSlot', () => bytes.readInt8(take(1)));
    slot(flags2 & 128, '_salvoLeft', u8);
    const reload = flags2 & 128 ? u8() : 0;
    slot(flags2 & 128, '_salvoReloading', () => reload >= 128);
    slot(flags2 & 128, '_salvoReloadPct', () => (reload & 127) / 100);
    slot(word & 0x2000, 'turretAngle', () => i16() / 100);
    slot(word & 0x4000, 'turretAngle2', () => i16() / 100);
    slot(word & 0x8000, 'cw', () => [i16(), i16(), u8(), u16(), u16()]);
    const flags3 = form !== 255 && form & 64 ? u8() : 0;
    slot(flags3 & 1, 'ammoReloadTimer', () => u16() / 100);
    slot(flags3 & 2, 'interceptCooldown', () => u16() / 100);
    slot(flags3 & 4, 'attackTimer2', () => u16() / 100);
    slot(flags3 & 8, 'targetId2', u32);
    slot(flags3 & 16, 'icNet', u8);
    slot(flags3 & 32, 'dta', u8);
    slot(flags3 & 64, 'dtr', () => u16() / 10);
    return Object.assign(one, flags & 4 ? json(u16()) : {});
  };

  const readRound = (fields: Field[]) => {
    if ((bytes[at] & 3) === 3) {
      take(1);
      return json(u32());
    }
    const numbers = fields.filter(([, form]) => typeof form === 'number');
    const flagBits = fields.filter(([, form]) => form === 'flag').map(([name]) => name);
    const head = take(Math.ceil((2 + 2 * numbers.length + flagBits.length) / 8));
    const bit = (place: number) => (bytes[head + (place >> 3)] >> (place & 7)) & 1;
    const one: Members = {};
    for (const [name, form] of fields) {
      if (form === 'flag') {
        if (bit(2 + 2 * numbers.length + flagBits.indexOf(name))) one[name] = true;
      } else if (typeof form === 'string') {
        const code = u8();
        if (code > 0) one[name] = (form === 'side' ? SIDES : PHASES)[code - 1];
      } else {
        const place = 2 + 2 * numbers.findIndex(([other]) => other === name);
        const code = bit(place) + 2 * bit(place + 1);
        if (code > 0) one[name] = code === 3 ? f64() : (code === 1 ? i16() : bytes.readInt32LE(take(4))) / form;
      }
    }
    return one;
  };
  const readRounds = (fields: Field[]) => {
    const form = u8();
    if (form === 2) return json(u32());
    return form === 1 ? list(() => readRound(fields)) : undefined;
  };

  const header = json(u32());
  const result: PlainFrame = { header, entities: list(readEntity), keep: at < bytes.length ? list(u32) : [] };
  if (at < bytes.length) {
    Object.assign(result, { missiles: readRounds(MISSILE), bombs: readRounds(BOMB), shells: readRounds(SHELL) });
  }
  if (at !== bytes.length) throw new Error(`${bytes.length - at} bytes are left`);
  return result;
}

const letters = (text: unknown) => String(text).charCodeAt(0);

/** The checksum that a frame's `_stateHash` must hold for this world and the frame's own `slotOil`. */
export function sumPlainly(world: Iterable<Members>, slotOil: Members): number {
  let sum = 0;
  let unitHp = 0;
  for (const { type, x, y, hp, isBuilding, dead } of world) {
    if (dead) continue;
    sum += 31 + 3 * letters(type);
    if (isBuilding) sum += 7 * Math.round(x as number) + 13 * Math.round(y as number);
    else unitHp += hp as number;
  }
  for (const side in slotOil) sum += Math.round((slotOil[side] as number) * (7 * SIDES.indexOf(side) + 7));
  return (sum + Math.round(unitHp)) | 0;
}
