import { rapierLongLeft } from '../../match/air/air-to-air';
import { DRONE_SECONDS } from '../../match/air/drone-carrier';
import { awacsRadarTiles, awacsState } from '../../match/air/early-warning';
import { carrierStatusText } from '../../match/air/wing-places';
import { getAttackDamage, getAttackRange, vetDamage } from '../../match/combat/attack-rules';
import { himarsLoad } from '../../match/movement/himars';
import { ZEUS_SILO_RELOAD_S } from '../../match/movement/submarines';
import { interceptorAirText, interceptorNetworkText, interceptorStatusText } from '../../match/strikes/battery-status';
import { chaffLeft, flaresLeft } from '../../match/strikes/decoys';
import { interceptInterval, interceptorSpeedMult, interceptReach } from '../../match/strikes/interceptor-specs';
import { MOBILE_RADAR_RANGE } from '../../match/vision/fog';
import type { Aircraft } from '../../match/world/entity';
import { getLivingUnit, type Unit } from '../../match/world/entity';
import { TILE } from '../../match/world/match-setup';
import { researchRangeMult } from '../../match/world/research';
import { sides } from '../../match/world/state';
import { UDEF, type UnitDef } from '../../match/world/units';
import { secondsLeft, wholePercent } from './building-lines';

type Def = Readonly<UnitDef>;

/** The lines that the selection panel shows below a unit's hit points. */
export function unitLines(e: Unit): string[] {
  const { def } = e;
  const lines: string[] = [];
  for (const { has, tell } of READINGS) if (has(def, e)) lines.push(...tell(e, def));
  return lines.filter(Boolean);
}

interface Reading {
  has(def: Def, e: Unit): unknown;
  tell(e: Unit, def: Def): string[];
}

/** In the order in which the lines are shown: first those of every unit, then those of certain types. */
const READINGS: readonly Reading[] = [
  { has: () => true, tell: attackLine },
  { has: (_def, e) => e.vetLevel > 0 || e.kills > 0, tell: rankLine },
  { has: () => true, tell: speedLine },
  { has: (def) => def.a2a, tell: racksLine },
  { has: (def) => def.maxAmmo && !def.a2a, tell: (e, def) => [`Ammo: ${e.ammo ?? 0}/${def.maxAmmo}`] },
  { has: (def) => def.subDive, tell: submarineLine },
  { has: (def) => def.battleshipCannons && def.missileMaxAmmo, tell: battleshipLines },
  { has: (def) => def.dreadnought, tell: dreadnoughtLines },
  { has: (def) => def.interceptors, tell: batteryLines },
  { has: (def) => def.deployable, tell: deployLine },
  { has: (def) => def.rocketSalvo, tell: rocketsLine },
  { has: (def) => def.mobileRadar, tell: radarLine },
  { has: (def, e) => def.maxDrones && e.drones?.droneIds, tell: dronesLines },
  { has: (def) => def.fuel, tell: fuelLine },
  { has: (def, e) => def.flares && (def.flaresBuiltIn || knowsFlares(e)), tell: decoysLine },
  { has: (def) => def.awacs, tell: earlyWarningLines },
  { has: (def) => def.carrier, tell: carrierLines },
];

// ---------------------------------------------------------------- every unit

function attackLine(e: Unit, def: Def): string[] {
  const stick = def.bombStick && def.bombStick > 1 ? `×${def.bombStick}` : '';
  const damage = e.subSurfaced ? vetDamage(e, def.surfaceAttack) : getAttackDamage(e);
  return [`ATK: ${damage}${stick} | RNG: ${(getAttackRange(e) / TILE || 0).toFixed(1)}`];
}

function rankLine({ vetLevel, kills }: Unit): string[] {
  return [`Vet ${vetLevel} (${kills} kill${kills === 1 ? '' : 's'})`];
}

function speedLine(e: Unit, def: Def): string[] {
  const speed = (def.subDive && e.speed) || def.speed;
  return [`SPD: ${speed} | ${def.moveType.toUpperCase()}`];
}

// ---------------------------------------------------------------- ships

function submarineLine(e: Unit, def: Def): string[] {
  let line = `Mode: ${depth(e)}`;
  if (def.zeusSub) line += e.submarine?.weaponsHold ? ' | HOLD FIRE' : ' | WEAPONS FREE';
  if (def.torpMag && e.submarine?.torpLoaded !== undefined) line += ` | TORP ${e.submarine.torpLoaded}/${def.torpMag}`;
  return [`${line} | ${tubes(e, def)}`];
}

function depth(e: Unit): string {
  if (e.subDivePhase) return e.subDivePhase === 'surfacing' ? 'SURFACING...' : 'DIVING...';
  return e.subSurfaced ? 'SURFACED' : 'SUBMERGED';
}

const ZEUS_SILOS = 6;

/** The state of the missile tubes, which also reload while the boat is dived. */
function tubes(e: Unit, def: Def): string {
  if (def.zeusSub && e.submarine?.zeusLoaded !== undefined) {
    const silos = def.siloCount ?? ZEUS_SILOS;
    const loaded = `Silos: ${e.submarine.zeusLoaded}/${silos}`;
    if (e.submarine.zeusLoaded >= silos) return `${loaded} READY`;
    const spent = Math.max(0, Math.min(ZEUS_SILO_RELOAD_S, e.submarine?.zeusReload ?? 0));
    return `${loaded} ${reloading(spent / ZEUS_SILO_RELOAD_S, ZEUS_SILO_RELOAD_S - spent)}`;
  }
  if (e.submarine?.subMissileLoaded) return 'Missile: READY';
  const cooldown = 1 / (def.surfaceAttackRate || def.attackRate || 1);
  return `Missile: ${reloading(1 - e.attackTimer / cooldown, e.attackTimer)}`;
}

function reloading(share: number, seconds: number): string {
  return `RELOADING ${wholePercent(share, 99)}% (${secondsLeft(seconds)})`;
}

const BATTLESHIP_RELOAD_SECONDS = 12;

function battleshipLines(e: Unit, def: Def): string[] {
  const max = def.missileMaxAmmo!;
  const share = (e.armament?.bsMissileReload ?? 0) / (def.missileReloadTime ?? BATTLESHIP_RELOAD_SECONDS);
  return [
    `Missiles: ${stock(e.armament?.bsMissileAmmo ?? max, max, share)}`,
    def.missileRange ? `Missile range: ${def.missileRange} tiles` : '',
  ];
}

/** A magazine's stock and, while it isn't full, the progress of the reload. */
function stock(rounds: number, max: number, reloadShare: number): string {
  return rounds < max ? `${rounds}/${max} (reload ${Math.floor(reloadShare * 100)}%)` : `${rounds}/${max}`;
}

function dreadnoughtLines(e: Unit, def: Def): string[] {
  const { tactical, ciws, samAmmo, samRange, radarRange } = def;
  const lines = [`Main guns: 2 x 4 tubes, ${def.range} tiles`];
  if (tactical) {
    const { max, reload, range } = tactical;
    lines.push(
      `Tactical: ${stock(e.armament?.dtAmmo ?? 0, max, (e.armament?.dtReload ?? 0) / reload)} | ${range} tiles`,
    );
  }
  if (samAmmo) lines.push(`SAM: ${e.armament?.samAmmo ?? 0}/${samAmmo} | ${samRange} tiles`);
  if (ciws) lines.push(`CIWS: ${e.armament?.cwAmmo ?? 0}/${ciws.ammo} bursts | ${ciws.range} tiles`);
  if (radarRange) lines.push(`Radar: ${Math.round(radarRange * researchRangeMult(e.side, 'radarRange'))} tiles`);
  return lines;
}

function batteryLines(e: Unit, def: Def): string[] {
  const battery = def.interceptors!;
  const cover = tiles(interceptReach(e, battery, 'range'));
  const sight = battery.detectRange
    ? `Cover: ${cover} tiles | Sensor: ${tiles(interceptReach(e, battery, 'detectRange'))} | Link: ${battery.linkRange ?? 0}`
    : `Radar: ${def.vision} tiles | Cover: ${cover} tiles`;
  const speed = Math.round(interceptorSpeedMult(e, battery) * 100);
  return [
    interceptorStatusText(e),
    interceptorAirText(e),
    sight,
    `Launch: every ${interceptInterval(e, battery).toFixed(1)}s | Missile speed: ${speed}%`,
    interceptorNetworkText(e),
  ];
}

/** Converts pixels to tiles, rounded to one decimal. */
function tiles(px: number): number {
  return Math.round((px / TILE) * 10) / 10;
}

// ---------------------------------------------------------------- what deploys

function deployLine(e: Unit): string[] {
  if (e.deployPhase === 'deploying') return [`Mode: DEPLOYING... ${Math.round(e.deployProgress * 100)}%`];
  if (e.deployPhase === 'retracting') return ['Mode: PACKING UP...'];
  return [e.deployed ? 'Mode: DEPLOYED' : 'Mode: MOBILE (deploy to arm)'];
}

function rocketsLine(e: Unit): string[] {
  const { rockets, max, progress } = himarsLoad(e);
  return [`Rockets: ${stock(rockets, max, progress)}`];
}

function radarLine(e: Unit): string[] {
  if (e.deployPhase) return [e.deployPhase === 'deploying' ? 'Mode: DEPLOYING...' : 'Mode: RETRACTING...'];
  return [e.deployed ? `Mode: DEPLOYED | Radar: ACTIVE (${MOBILE_RADAR_RANGE} tiles)` : 'Mode: MOBILE'];
}

// ---------------------------------------------------------------- what flies

function racksLine(e: Aircraft, def: Def): string[] {
  const { long, short } = def.a2a!;
  return [`Missiles: long ${rapierLongLeft(e)}/${long.n} · short ${e.flight?.a2aS ?? 0}/${short.n}`];
}

function dronesLines(e: Unit, def: Def): string[] {
  const max = def.maxDrones!;
  const drones = e.drones!.droneIds.filter((id) => getLivingUnit(id)).length;
  const stored = e.drones?.dronesStored ?? 0;
  const deployed = drones - stored;
  return [
    `Drones: ${drones}/${max}${deployed > 0 ? ` (${deployed} deployed)` : ''}${stored > 0 ? ` (${stored} stored)` : ''}`,
    e.drones!.droneIds.length < max
      ? `Building drone... ${secondsLeft(DRONE_SECONDS - (e.drones?.droneSpawnTimer ?? 0))}`
      : '',
  ];
}

function fuelLine(e: Unit, def: Def): string[] {
  const share = Math.max(0, e.flight?.fuel ?? 0) / def.fuel!;
  return [`Fuel: ${Math.round(share * 100)}%${e.returningToBase ? ' · returning' : ''}`];
}

function knowsFlares({ side }: Unit): boolean {
  return side !== 'neutral' && sides.techResearch[side]?.aircraftFlares > 0;
}

function decoysLine(e: Unit): string[] {
  const { flares, chaff } = e.def;
  return [`Flares: ${flaresLeft(e)}/${flares}${chaff ? ` · Chaff: ${chaffLeft(e)}/${chaff}` : ''}`];
}

function earlyWarningLines(e: Aircraft): string[] {
  return [
    `State: ${awacsState(e)}`,
    `Station: ${station(e)}`,
    `Radar: ${awacsRadarTiles(e)} tiles${e.state === 'docked' ? ' (airborne only)' : ' · active'}`,
  ];
}

function station({ flight: { awacsStation: place }, x, y }: Aircraft): string {
  if (!place) return 'none · right-click to set';
  const away = (Math.hypot(place.x - x, place.y - y) / TILE).toFixed(1);
  return `${Math.floor(place.x / TILE)},${Math.floor(place.y / TILE)} · ${away} tiles away`;
}

function carrierLines(e: Unit): string[] {
  const [head, ...others] = e.trainQueue;
  if (!head) return [carrierStatusText(e)];
  const left = secondsLeft(UDEF[head].trainTime - e.trainTimer);
  const more = others.length > 0 ? ` · ${others.length} more queued` : '';
  return [carrierStatusText(e), `Building: ${UDEF[head].name} (${left})${more}`];
}
