import { BODY_LINGER } from '../../../match/combat/step';
import { AIR_CRASH_LINGER } from '../../../match/destruction/falls';
import { WRECK_LINGER } from '../../../match/destruction/vehicles';
import { isEntityVisible } from '../../../match/vision/queries';
import { stealthVisible } from '../../../match/vision/stealth';
import { isInView } from '../../../match/world/camera';
import type { Unit } from '../../../match/world/entity';
import { fallen, isDived } from '../../../match/world/entity';
import { clamp01 } from '../../../match/world/numbers';
import type { Point } from '../../../match/world/records/geometry';
import { frame, view } from '../../../match/world/state';
import { isEnemySide } from '../../../match/world/teams';
import { FOOT_SOLDIERS } from '../../../match/world/type-sets';
import { drawBlip } from '../impostors/blips';
import { lodTryDraw } from '../impostors/draw';
import { drawUnitOverlays } from '../overlays/unit-marks';
import { drawVehicleWreck } from '../remains/wrecks';
import { surface } from '../surface';
import { drawUnitArt } from '../units/pipeline';

/** Units up to this many world pixels outside the view are drawn, since their art may reach into it. */
const CULL_PAD = 80;

/** Position of the unit that is being drawn, relative to the camera. */
const point: Point = { x: 0, y: 0 };

/** Draws one unit, alive, dying or dead: as a blip, from its cached picture or in full. */
export function drawUnit(e: Unit): void {
  if (isHidden(e) || !isInView(e.x, e.y, Math.max(CULL_PAD, 1.5 * e.def.ring))) return;
  point.x = e.x - view.camX;
  point.y = e.y - view.camY;
  if (drawBlip(e, point.x, point.y) || lodTryDraw(e)) return;
  const { ctx } = surface;
  ctx.globalAlpha = deathAlpha(e);
  const body = e.dead ? fallen(e) : null;
  if (body?.death.wreckState) drawVehicleWreck(ctx, body, point);
  else {
    drawUnitArt(e, point);
    if (!isCorpse(e)) drawUnitOverlays(e, point);
  }
  ctx.globalAlpha = 1;
}

function isHidden(e: Unit): boolean {
  if (e.state === 'garrisoned') return true;
  if (e.dead && e.deadTimer > drawnLife(e)) return true;
  const enemy = isEnemySide(e.side);
  if ((enemy || e.side === 'neutral') && !isEntityVisible(e)) return true;
  // A dived enemy is hidden until it is detected or sunk.
  if (enemy && isDived(e) && !e.dead && !frame.detectedSubIds.has(e.id)) return true;
  return !stealthVisible(e);
}

/** Seconds for which a dead unit is drawn: exactly as long as the match keeps it. */
function drawnLife(e: Unit): number {
  const plain = FOOT_SOLDIERS.has(e.type) ? BODY_LINGER : e.death?.wreckState ? WRECK_LINGER : 1;
  return plain + (e.death?.crashLinger ?? 0) + (e.death?.sinkLinger ?? 0);
}

/** A soldier's body on the ground has no overlays. */
function isCorpse(e: Unit): boolean {
  return e.dead && FOOT_SOLDIERS.has(e.type);
}

/** A ship begins to fade after this share of its sinking time. */
const SINK_FADE_AT = 0.4;

/** Seconds in which dead animals and robot dogs fade: no remains replace them, so they would vanish at once. */
const CARCASS_FADE = 1;

/**
 * Bodies and wrecks don't fade. The remains that replace them are drawn at full opacity, so a faded body would suddenly
 * be back.
 */
function deathAlpha(e: Unit): number {
  if (!e.dead) return 1;
  const { death } = fallen(e);
  if (death.sinkTime > 0) {
    const k = clamp01(death.sinkT / death.sinkTime);
    return k <= SINK_FADE_AT ? 1 : Math.max(0, 1 - (k - SINK_FADE_AT) / (1 - SINK_FADE_AT));
  }
  if (death.crashFall > 0) return clamp01(1 - (e.deadTimer - death.crashFall) / AIR_CRASH_LINGER);
  if (e.def.critter || e.type === 'ROBOT_DOG') return clamp01((BODY_LINGER - e.deadTimer) / CARCASS_FADE);
  if (death.wreckState || FOOT_SOLDIERS.has(e.type)) return 1;
  return Math.max(0, 1 - e.deadTimer);
}
