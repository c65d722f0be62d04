/*
 * Paints two buildings on the shared canvas: a shield with four ports around a small dome, and a
 * coil that carries a glowing sphere. Both exported functions save the context, move the origin to
 * the footprint's middle, lay the same two-disc base and stack the other parts on it, so the
 * helpers work in pixels from that middle. Movement is computed from the shared clock and nothing
 * is remembered between frames. The closing restore undoes the move and the styles the helpers
 * leave behind.
 */
import { buildingMaxAmmo } from '../../../match/world/buildings';
import type { Building } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { TAU } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import { box, disc, fillDisc, seg } from '../brush';
import { getCachedGradient } from '../gradients';
import { surface } from '../surface';
import type { BuildingLook, Surface2D } from '../types';
import { drawStockRing } from './towers';

function drawBase(ctx: Surface2D, half: number): void {
  disc(ctx, '#3a3a4a', 0, 0, half - 1);
  disc(ctx, '#2a2a3a', 0, 0, half - 4);
}

// ---------------------------------------------------------------- the missile shield

const PORTS = [
  [-5, -5],
  [5, -5],
  [-5, 5],
  [5, 5],
] as const;

/** The missile shield: its ammunition shows in the ports and on the ring around them. */
export function drawBuilding_MISSILE_SHIELD(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { bSC }: BuildingLook,
): void {
  const { ctx } = surface;
  const ammo = e.ammo ?? 0;
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawBase(ctx, W / 2);
  // Ports fill in the order of PORTS, so an ammo of 2 loads the upper pair. From 4 upwards they
  // look the same, and the ring tells the rest.
  for (const [i, [x, y]] of PORTS.entries()) drawPort(ctx, x, y, i < ammo);
  drawDome(ctx, e.upgradeLevel === 2 ? 5 : 4, bSC);
  drawStockRing(ctx, ammo, buildingMaxAmmo(e), W / 2 - 2);
  ctx.restore();
}

function drawPort(ctx: Surface2D, x: number, y: number, isLoaded: boolean): void {
  box(ctx, '#0a0a12', x - 2.5, y - 2.5, 5, 5);
  ctx.strokeStyle = '#555';
  ctx.lineWidth = 0.5;
  ctx.strokeRect(x - 2.5, y - 2.5, 5, 5);
  if (!isLoaded) return;
  box(ctx, '#ccccdd', x - 1.5, y - 1.5, 3, 3);
  box(ctx, 'rgba(255,255,255,0.4)', x - 1, y - 1.5, 1, 1);
}

function drawDome(ctx: Surface2D, r: number, colours: SlotColor): void {
  // The radius is part of the key because the gradient's circles depend on it. Its coordinates
  // count from the building's middle, so one gradient serves shields anywhere on the canvas.
  ctx.fillStyle = getCachedGradient(`ms_dome_${r}`, () => {
    const dome = ctx.createRadialGradient(0, -1, 0, 0, 0, r);
    dome.addColorStop(0, '#aabbcc');
    dome.addColorStop(0.5, '#667788');
    dome.addColorStop(1, '#334455');
    return dome;
  });
  fillDisc(ctx, 0, 0, r);
  ctx.strokeStyle = 'rgba(255,255,255,0.3)';
  ctx.lineWidth = 0.5;
  // Outlines the disc whose path is still current; a new path begun in between would be stroked
  // instead.
  ctx.stroke();
  const scan = 2.5 * clock.gameTime;
  // The colour string stops before its opacity, so the number and the closing bracket are added
  // here. The line turns 2.5 radians per unit of gameTime and ends 1 px inside the rim.
  seg(ctx, `${colours.glowRgba}0.6)`, 1, 0, 0, Math.cos(scan) * (r - 1), Math.sin(scan) * (r - 1));
}

// ---------------------------------------------------------------- the arc coil

/** The y of the sphere's middle; the base's is 0. */
const SPHERE_Y = -16;

/** The arc coil: a pulsing halo while idle, arcs of light in a fight, and neither without power. */
export function drawBuilding_TESLA_COIL(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { bSC, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const level = e.upgradeLevel || 1;
  // Levels 1, 2 and 3 give radii of 3.5, 4.3 and 5.1; a level of 0 counts as 1.
  const sphere = 3.5 + 0.8 * (level - 1);
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawBase(ctx, W / 2);
  drawColumn(ctx, level, bSC);
  ctx.fillStyle = bSC.glowBr;
  ctx.shadowColor = bSC.glowLt;
  ctx.shadowBlur = 10;
  fillDisc(ctx, 0, SPHERE_Y, sphere);
  // Shadow settings persist on the context, so the blur is cleared before the idle halo is drawn.
  ctx.shadowBlur = 0;
  if (e.powered && e.attackTimer > 0) drawArcs(ctx, sphere, bSC);
  else if (e.powered) {
    const q = (2 * clock.animTick) % TAU;
    // The radius swings between 6 and 10. The strength uses the sine's absolute value, so it peaks
    // at 0.14 both when the halo is widest and when it is narrowest.
    drawHalo(ctx, 8 + 2 * Math.sin(q), 0.08 + 0.06 * Math.abs(Math.sin(q)), bSC);
  }
  ctx.globalAlpha = alpha;
  ctx.restore();
}

function drawColumn(ctx: Surface2D, level: number, colours: SlotColor): void {
  ctx.strokeStyle = `${colours.glowRgba}0.4)`;
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  for (let k = 0; k < 4; k++) {
    const angle = Math.PI / 4 + (k * Math.PI) / 2;
    ctx.moveTo(0, 0);
    ctx.lineTo(Math.cos(angle) * 12, Math.sin(angle) * 12);
  }
  ctx.stroke();
  disc(ctx, '#444455', 0, 0, 6);
  disc(ctx, '#555566', 0, 0, 4);
  box(ctx, '#667788', -2, -14, 4, 14);
  box(ctx, '#889aaa', -3, -14, 6, 3);
  ctx.fillStyle = colours.glow;
  const rings = level + 2;
  // The rings share 10 px of the column whatever their number: level 1 has three, 3.3 px apart,
  // and level 3 has five, 2 px apart.
  for (let i = 0; i < rings; i++) ctx.fillRect(-4, -5 - (i * 10) / rings, 8, 2);
}

function drawArcs(ctx: Surface2D, sphere: number, colours: SlotColor): void {
  const p = (6 * clock.animTick) % TAU;
  ctx.lineWidth = 1.5;
  ctx.shadowColor = colours.glowDk;
  ctx.shadowBlur = 16;
  for (let k = 0; k < 5; k++) {
    const from = p + (TAU * k) / 5;
    ctx.strokeStyle = `${colours.glowRgba}${0.55 + 0.3 * Math.sin(p + k)})`;
    ctx.beginPath();
    // Five arcs start 72 degrees apart and span 126, so neighbours overlap in angle. The 1.7 * k
    // shifts their phases, which keeps the radii from swelling together.
    ctx.arc(0, SPHERE_Y, sphere + 3 + 3 * Math.sin(p + 1.7 * k), from, from + 0.7 * Math.PI);
    ctx.stroke();
  }
  ctx.shadowBlur = 0;
  drawHalo(ctx, 12 + 4 * Math.sin(p), 0.15 + 0.15 * Math.abs(Math.sin(p)), colours);
}

/**
 * Leaves globalAlpha at the given strength, so whatever is drawn next must set it again or follow
 * a restore.
 */
function drawHalo(ctx: Surface2D, r: number, strength: number, colours: SlotColor): void {
  ctx.globalAlpha = strength;
  disc(ctx, colours.glowHalo, 0, SPHERE_Y, r);
}
