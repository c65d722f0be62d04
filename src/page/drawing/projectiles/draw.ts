import { tileUnder } from '../../../match/vision/queries';
import { isInView } from '../../../match/world/camera';
import { FOG_HIDDEN, FOG_SEEN, FOG_VISIBLE, type SideKey } from '../../../match/world/match-setup';
import type { Missile, Shell } from '../../../match/world/records/strikes';
import { field, fog, view } from '../../../match/world/state';
import { isPlayerSide } from '../../../match/world/teams';
import { oval } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { drawMissileBody, drawTorpedoWake } from './missiles';
import { drawShellBody } from './shells';

/**
 * How far outside the view missiles, silo missiles and shells can still be seen, px. Silo missiles have a long plume.
 */
const MISSILE_MARGIN = 30;
const SILO_MARGIN = 90;
const SHELL_MARGIN = 20;

/** Draws the missiles that pass `filter`, or all of them without a filter. */
export function drawMissiles(filter?: (m: Missile) => boolean): void {
  const { ctx } = surface;
  for (const missile of field.missiles) {
    if (filter && !filter(missile)) continue;
    if (!isInView(missile.x, missile.y, missile.siloMissile ? SILO_MARGIN : MISSILE_MARGIN)) continue;
    if (!isProjectileSeen(missile.x, missile.y, missile.side)) continue;
    const x = missile.x - view.camX;
    const y = missile.y - view.camY;
    ctx.save();
    ctx.translate(x, y);
    ctx.rotate(missile.angle);
    drawMissileBody(ctx, missile);
    ctx.restore();
    if (missile.torpedoMissile) drawTorpedoWake(ctx, missile, x, y);
  }
}

/** Shells and grenades with their ground shadows. */
export function drawShells(): void {
  const { ctx } = surface;
  for (const shell of field.shells) {
    const t = Math.min(1, shell.life / shell.travel);
    const height = Math.sin(Math.PI * t) * shell.arcH;
    if (!isInView(shell.x, shell.y - height, SHELL_MARGIN)) continue;
    if (!isProjectileSeen(shell.x, shell.y, shell.side)) continue;
    const x = shell.x - view.camX;
    const groundY = shell.y - view.camY;
    ctx.save();
    drawShadow(ctx, shell, x, groundY, t);
    ctx.translate(x, groundY - height);
    drawShellBody(ctx, shell, t);
    ctx.restore();
  }
}

/** The shadow grows and darkens during the flight. */
function drawShadow(ctx: Surface2D, shell: Shell, x: number, y: number, t: number): void {
  ctx.globalAlpha = 0.12 + 0.18 * t;
  if (shell.tankShell) oval(ctx, '#000', x, y, 2 + 4 * t, 1 + 2 * t);
  else oval(ctx, '#000', x, y, 2.4 + 6 * t, 1.2 + 3 * t);
  ctx.globalAlpha = 1;
}

/**
 * Over explored ground that isn't in sight now, and beyond the map's edge, the player sees only friendly projectiles.
 * Over unexplored ground, the player sees none.
 */
export function isProjectileSeen(wx: number, wy: number, side: SideKey): boolean {
  if (fog.noFog || !fog.fogMap) return true;
  const tile = tileUnder(wx, wy);
  const sight = tile < 0 ? FOG_SEEN : fog.fogMap[tile];
  if (sight === FOG_HIDDEN) return false;
  return sight === FOG_VISIBLE || isPlayerSide(side);
}
