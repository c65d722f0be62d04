import { getAttackDamage } from '../combat/attack-rules';
import { hasArrived } from '../movement/route';
import { airDockedFireRefusal } from '../orders/attacks';
import { issueMove } from '../orders/moves';
import { spawnBomb } from '../strikes/bombs';
import type { Aircraft, Unit } from '../world/entity';
import { peaceStrikeRefusal } from '../world/peace';
import type { Point } from '../world/records/geometry';
import type { CarpetRun, GroupOutcome, Refusal } from '../world/records/orders';
import { frame, ground } from '../world/state';
import { REFUSED } from '../world/tones';
import type { UnitDef } from '../world/units';
import { carpetParallelOffset, carpetRunGeom } from './carpet-runs';
import { airOrderRefused } from './fuel';
import { carrierDeferOrder } from './launch-queue';
import { carpetDef } from './swept-wings';

/*
 * The carpet bomber lays its bombs along a strip. It flies to a point before the strip, then over the strip on the
 * ordered heading, and some way beyond.
 */

/** A bomb is dropped this far before its mark, px, and lands this many seconds later, well behind the bomber. */
const CARPET_RELEASE_LEAD = 40;
const CARPET_FALL_S = 1.3;
/** An unfinished run ends this far past the strip, px. */
const CARPET_RUN_OVERRUN = 16;
/** No bombs fall while the nose is 60 degrees or more off the run's heading. */
const CARPET_HEADING_COS = 0.5;

// ---------------------------------------------------------------- ordering a run

/** Why the bomber can't take the run; empty when it can. */
export function carpetRunRefusal(u: Unit, cx: number, cy: number, ang: number): string {
  if (!carpetDef(u)) return 'not a carpet bomber';
  if (u.dead) return 'destroyed';
  if (!((u.ammo ?? 0) > 0)) return 'no bombs left';
  const parked = airDockedFireRefusal(u);
  if (parked) return parked;
  if (airOrderRefused(u)) return 'returning on bingo fuel';
  if (!Number.isFinite(cx) || !Number.isFinite(cy) || !Number.isFinite(ang)) return 'bad target';
  return cx < 0 || cy < 0 || cx > ground.WORLD_W || cy > ground.WORLD_H ? 'off the map' : '';
}

/** Sends a bomber on a run over (cx, cy) with heading `ang`. Returns why it was refused, or an empty text. */
export function issueCarpetRun(u: Aircraft, cx: number, cy: number, ang: number, keeps?: 'legs'): string {
  const refusal = carpetRunRefusal(u, cx, cy, ang);
  if (refusal) return refusal;
  if (carrierDeferOrder(u, { kind: 'carpet', cx, cy, ang, playerOrder: true }, keeps === 'legs')) return '';
  if (keeps !== 'legs') u.order.waypoints = null;
  flyLeg(u, carpetRunGeom(cx, cy, ang, carpetDef(u)!).ip);
  u.flight.carpetRun = { cx, cy, ang, next: 0, leg: 0 };
  return '';
}

/** Sends bombers on runs side by side, the first over (cx, cy). If a bomber refuses, the next one takes its strip. */
export function issueCarpetRuns(bombers: readonly Aircraft[], cx: number, cy: number, ang: number): GroupOutcome<Unit> {
  const taken: Aircraft[] = [];
  let refusal: Refusal | null = null;
  for (const bomber of bombers) {
    const aside = carpetParallelOffset(taken.length, carpetDef(bomber)!);
    const x = cx - Math.sin(ang) * aside;
    const y = cy + Math.cos(ang) * aside;
    const text = peaceStrikeRefusal(bomber.side, cx, cy) ?? issueCarpetRun(bomber, x, y, ang);
    if (text) refusal ??= { text, color: REFUSED };
    else taken.push(bomber);
  }
  return { taken, refusal };
}

/** A move without `'carpetRun'` would end the run. */
function flyLeg(u: Aircraft, to: Point): void {
  issueMove(u, to.x, to.y, false, 'carpetRun');
}

// ---------------------------------------------------------------- flying it

/** Drops the bombs that are due. */
export function carpetRunPass(): void {
  const air = frame.frameAirUnits;
  for (let i = 0; i < air.length; i++) {
    const bomber = air[i];
    // A bomber that was shot down drops no more bombs.
    if (!bomber.flight.carpetRun || bomber.dead) continue;
    const isOver =
      bomber.state === 'docked' || bomber.returningToBase || flyRun(bomber, bomber.flight.carpetRun, bomber.def);
    if (isOver) bomber.flight.carpetRun = null;
  }
}

/** True when the run is over. */
function flyRun(bomber: Aircraft, run: CarpetRun, def: UnitDef): boolean {
  if (!def.carpetBomb) return true;
  const { out, len, hw, drops } = carpetRunGeom(run.cx, run.cy, run.ang, def.carpetBomb);
  if (run.leg === 0) {
    if (!hasArrived(bomber)) return false;
    run.leg = 1;
    flyLeg(bomber, out);
  }
  const east = Math.cos(run.ang);
  const south = Math.sin(run.ang);
  const along = (bomber.x - run.cx) * east + (bomber.y - run.cy) * south;
  const aside = (bomber.y - run.cy) * east - (bomber.x - run.cx) * south;
  const isOnHeading = Math.cos(bomber.facingAngle - run.ang) > CARPET_HEADING_COS;
  if (Math.abs(aside) <= hw && isOnHeading) {
    while (run.next < drops.length && along >= drops[run.next].along - CARPET_RELEASE_LEAD && bomber.ammo! > 0) {
      drop(bomber, drops[run.next], def);
      run.next++;
    }
  }
  if (run.next >= drops.length || !(bomber.ammo! > 0)) return true;
  return along > len / 2 + CARPET_RUN_OVERRUN || hasArrived(bomber);
}

function drop(bomber: Aircraft, mark: Point, def: UnitDef): void {
  const damage = getAttackDamage(bomber, def.attack);
  const { x, y, side, id } = bomber;
  spawnBomb(x, y, mark.x, mark.y, side, damage, def.aoeRadius ?? 0, id, CARPET_FALL_S);
  bomber.ammo!--;
}
