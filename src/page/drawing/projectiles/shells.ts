import type { Shell } from '../../../match/world/records/strikes';
import { box, disc, oval, shape } from '../brush';
import type { Surface2D } from '../types';

/**
 * Draws a shell around the current origin. It points up at first and down at the end; `t` runs from 0 to 1 during its
 * flight.
 */
export function drawShellBody(ctx: Surface2D, shell: Shell, t: number): void {
  if (shell.isGrenade) {
    drawGrenade(ctx);
    return;
  }
  const climb = Math.cos(Math.PI * t) * shell.arcH;
  const heading = Math.atan2(shell.ty - shell.startY - climb, shell.tx - shell.startX);
  ctx.rotate(heading + Math.PI / 2);
  if (shell.tankShell) drawTankShell(ctx, shell.heavyTankShell ? 1 : 0.7);
  else drawArtilleryShell(ctx);
}

function drawTankShell(ctx: Surface2D, s: number): void {
  oval(ctx, '#3a3a3a', 0, 0, 2 * s, 4.5 * s);
  shape(ctx, '#222222', -2 * s, -4.5 * s, 2 * s, -4.5 * s, 0, -8 * s);
  ctx.globalAlpha = 0.4;
  disc(ctx, '#ff7a22', 0, 3 * s, 1.5 * s);
}

function drawGrenade(ctx: Surface2D): void {
  disc(ctx, '#3f5a2c', 0, 0, 3.5);
  ctx.globalAlpha = 0.4;
  disc(ctx, '#b9d69a', -1, -1, 1.5);
}

function drawArtilleryShell(ctx: Surface2D): void {
  ctx.scale(0.6, 0.6);
  oval(ctx, '#b08a3a', 0, 0, 3, 7);
  shape(ctx, '#33302a', -3, -7, 3, -7, 0, -13);
  box(ctx, '#a5562a', -3, -1, 6, 3);
  ctx.globalAlpha = 0.3;
  box(ctx, '#fff2c8', -1.5, -7, 1.5, 12);
}
