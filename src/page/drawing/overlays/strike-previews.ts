/*
 * Outlines carpet strips and great-bomb blast circles on the map, both while the player aims and,
 * for strips, while bombers fly. The aim or the stored run gives centres and angles, the match
 * modules turn these into geometry, and the small draw functions below paint it. Positions lose
 * view.camX and view.camY just before drawing. With several bombers, strikeSpread.now feeds both
 * the pattern and the percentage beside the pointer, so the two agree.
 */
import { type CarpetRunGeometry, carpetPattern, carpetRunGeom } from '../../../match/air/carpet-runs';
import { MOAB_RADIUS, moabClampPoint, moabPattern } from '../../../match/orders/bomb-pattern';
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { frame, pointer, view } from '../../../match/world/state';
import { isPlayerSide } from '../../../match/world/teams';
import type { Armed } from '../../input/armed';
import { carpetAim, moabBombersAiming, strikeSpread } from '../../input/strike-clicks';
import { fillDisc } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { screenPixel, writeOnMap } from './screen-size';

/* What a bomber strike would hit, worked out for the same aircraft and places that the order would use. */

// ---------------------------------------------------------------- carpet runs

/** Opacity of the strips that bombers already fly to: fainter than the strip being aimed. */
const IN_FLIGHT = 0.55;

/** The strips that bombers fly to now. */
export function drawCarpetRuns(): void {
  const { ctx } = surface;
  for (const bomber of frame.frameAirUnits) {
    const run = bomber.flight?.carpetRun ?? null;
    const { carpetBomb } = bomber.def;
    if (!run || bomber.dead || !carpetBomb || !isPlayerSide(bomber.side)) continue;
    drawStrip(ctx, carpetRunGeom(run.cx, run.cy, run.ang, carpetBomb), IN_FLIGHT);
  }
}

/** The strips that the chosen bombers would bomb. */
export function drawCarpetPreview(armed: Armed<'carpet'>): void {
  const aim = carpetAim(armed);
  if (!aim) return;
  const { ctx } = surface;
  const { lead, cx, cy, ang, bombers } = aim;
  // The assertion relies on carpetAim choosing a lead whose definition has carpetBomb; nothing
  // here checks it.
  const carpetBomb = lead.def.carpetBomb!;
  const next = armed.drag ? 'drag to turn, release to bomb' : 'press to set the centre';
  const label = `${carpetBomb.len} x ${carpetBomb.width} tiles  ${next}`;
  // A single bomber bombs the aimed centre itself, so the pattern, the approach line and the
  // spread text are left out.
  if (bombers.length < 2) {
    drawStrip(ctx, carpetRunGeom(cx, cy, ang, carpetBomb), 1, label);
    return;
  }
  const strips = carpetPattern(bombers, cx, cy, ang, strikeSpread.now);
  // Strip i belongs to bombers[i]. The order of both lists must match, or approach lines and strip
  // sizes would go to the wrong aircraft.
  for (const [i, { x, y }] of strips.entries()) {
    const run = carpetRunGeom(x, y, ang, bombers[i].def.carpetBomb!);
    drawApproach(ctx, bombers[i], run.ip, 'rgba(255,200,140,0.25)');
    drawStrip(ctx, run, 1, i === 0 ? `${label}  (${bombers.length} runs)` : '');
  }
  drawSpread(ctx);
}

function drawApproach(ctx: Surface2D, bomber: Unit, to: Point, colour: string): void {
  ctx.strokeStyle = colour;
  ctx.lineWidth = 1.4 * screenPixel();
  ctx.beginPath();
  ctx.moveTo(bomber.x - view.camX, bomber.y - view.camY);
  ctx.lineTo(to.x - view.camX, to.y - view.camY);
  ctx.stroke();
}

/** The strip, the flight path over it with an arrow, and a cross for each bomb. */
function drawStrip(ctx: Surface2D, run: CarpetRunGeometry, alpha: number, label = ''): void {
  const { cx, cy, ang, len, hw, ip, drops } = run;
  const k = screenPixel();
  // Only the distance from ip to the centre is used: offsets of 300 and 400 give a reach of 500.
  // The flight line then runs from -500 to 500 along the strip's own x axis.
  const reach = Math.hypot(ip.x - cx, ip.y - cy);
  ctx.save();
  ctx.globalAlpha = alpha;
  ctx.translate(cx - view.camX, cy - view.camY);
  // From here to the restore, x runs along the flight and y across it, so the rectangle and the
  // arrow need no trigonometry.
  ctx.rotate(ang);
  ctx.fillStyle = 'rgba(255,150,40,0.1)';
  ctx.fillRect(-len / 2, -hw, len, 2 * hw);
  ctx.strokeStyle = 'rgba(255,170,60,0.9)';
  ctx.lineWidth = 1.4 * k;
  ctx.setLineDash([6 * k, 4 * k]);
  ctx.strokeRect(-len / 2, -hw, len, 2 * hw);
  // Without this reset, the flight line and its end tick would be dashed too.
  ctx.setLineDash([]);

  ctx.strokeStyle = 'rgba(255,220,120,0.85)';
  ctx.lineWidth = 1.2 * k;
  ctx.beginPath();
  ctx.moveTo(-reach, 0);
  ctx.lineTo(reach, 0);
  ctx.moveTo(-reach, -hw / 2);
  ctx.lineTo(-reach, hw / 2);
  ctx.stroke();
  ctx.fillStyle = 'rgba(255,220,120,0.9)';
  ctx.beginPath();
  ctx.moveTo(reach, 0);
  ctx.lineTo(reach - 9 * k, 4.5 * k);
  ctx.lineTo(reach - 9 * k, -4.5 * k);
  ctx.fill();
  ctx.restore();

  // The drops are map positions, not positions along the strip, so this part starts again with a
  // shift by the camera alone. That also keeps the label upright at every angle.
  ctx.save();
  ctx.globalAlpha = alpha;
  ctx.translate(-view.camX, -view.camY);
  ctx.strokeStyle = 'rgba(255,200,90,0.95)';
  ctx.lineWidth = k;
  ctx.beginPath();
  for (const { x, y } of drops) {
    ctx.moveTo(x - 3 * k, y - 3 * k);
    ctx.lineTo(x + 3 * k, y + 3 * k);
    ctx.moveTo(x + 3 * k, y - 3 * k);
    ctx.lineTo(x - 3 * k, y + 3 * k);
  }
  ctx.stroke();
  // This is the middle of the strip's edge at -hw, turned by hand. At angle 0 it is (cx, cy - hw);
  // at a quarter turn it is (cx + hw, cy). The further 4 * k lifts the text clear of the edge.
  const above = { x: cx + Math.sin(ang) * hw, y: cy - Math.cos(ang) * hw - 4 * k };
  if (label) writeOnMap(ctx, label, above.x, above.y, 'rgb(255,230,160)', { baseline: 'bottom' });
  ctx.restore();
}

// ---------------------------------------------------------------- great bombs

/** Where the great bombs are going to fall. */
export function drawMoabStrikePreview(armed: Armed<'salvo'>): void {
  const bombers = moabBombersAiming(armed);
  if (bombers.length === 0) return;
  const { ctx } = surface;
  // The clamped point, not the raw pointer, is the centre of the pattern, so the circles can stay
  // behind when the pointer goes further.
  const centre = moabClampPoint(pointer.mouseWorld.x, pointer.mouseWorld.y);
  const aims = bombers.length > 1 ? moabPattern(bombers, centre.x, centre.y, strikeSpread.now) : [centre];
  // The first bomber's radius serves for all circles, even if the others have a different one.
  const radius = bombers[0].def.aoeRadius ?? MOAB_RADIUS;
  for (const [i, aim] of aims.entries()) {
    drawApproach(ctx, bombers[i], aim, 'rgba(255,150,80,0.25)');
    drawBlast(ctx, aim, radius);
  }
  if (bombers.length > 1) drawSpread(ctx);
}

function drawBlast(ctx: Surface2D, aim: Point, radius: number): void {
  const k = screenPixel();
  const arm = 8 * k;
  ctx.save();
  ctx.translate(aim.x - view.camX, aim.y - view.camY);
  ctx.fillStyle = 'rgba(255,120,40,0.1)';
  fillDisc(ctx, 0, 0, radius);
  ctx.strokeStyle = 'rgba(255,150,80,0.85)';
  ctx.lineWidth = 1.4 * k;
  ctx.setLineDash([8 * k, 6 * k]);
  // This strokes the disc's outline, which fillDisc leaves as the current path. The beginPath
  // below must come after it, or the cross would stroke the circle again.
  ctx.stroke();
  ctx.setLineDash([]);
  ctx.beginPath();
  ctx.moveTo(-arm, 0);
  ctx.lineTo(arm, 0);
  ctx.moveTo(0, -arm);
  ctx.lineTo(0, arm);
  ctx.stroke();
  ctx.restore();
}

// ---------------------------------------------------------------- how far they lie apart

function drawSpread(ctx: Surface2D): void {
  const k = screenPixel();
  // A spread of 1 reads as 100%, and 0.756 as 76%.
  const text = `Spread ${Math.round(100 * strikeSpread.now)}%  (Ctrl+scroll)`;
  const x = pointer.mouseWorld.x - view.camX + 16 * k;
  const y = pointer.mouseWorld.y - view.camY + 22 * k;
  writeOnMap(ctx, text, x, y, 'rgb(255,200,140)', { align: 'left', baseline: 'middle' });
}
