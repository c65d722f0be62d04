/*
 * Paints a wall of concrete slabs or steel as layers, each covering part of the one before. The
 * joints first become a plan of edges in pixels. The footprint from that plan is filled as shadow,
 * rim and body, then come ribs or slabs, bevels, a fitting in the middle and, on a badly hurt
 * wall, damage clipped to the footprint. All steps share the canvas state: the origin set at the
 * start holds until the final restore, and fill colours and opacity carry over from step to step.
 */
import type { Building } from '../../../../match/world/entity';
import { box, disc, fillDisc, oval } from '../../brush';
import type { BuildingPalette, Surface2D } from '../../types';
import { traceCracks, wallHash } from './cracks';

/** Which neighbouring tiles have a wall, too. */
export interface WallJoints {
  n: boolean;
  s: boolean;
  w: boolean;
  ea: boolean;
}

/** The middle of the tile; all places here are pixels from its top-left corner. */
const MID = 16;

/** Lengths in px: thickness of the wall, of the rim around it and of its bevels. */
interface Material {
  /**
   * Centred on 16, so concrete of 13 spans 9.5 to 22.5 and steel of 12 spans 10 to 22.
   */
  thickness: number;
  /**
   * Used as the `grow` of the rim's footprint; the body then covers all but this strip on the free
   * sides.
   */
  lip: number;
  bevel: number;
  rim: string;
  body: string;
  lit: string;
  dark: string;
}

// biome-ignore format: a table
const CONCRETE: Material = { thickness: 13, lip: 1.5, bevel: 3, rim: '#3d3a36', body: '#88827a', lit: '#a49d92', dark: '#5f5a53' };
// biome-ignore format: a table
const STEEL: Material = { thickness: 12, lip: 1, bevel: 2, rim: '#17191d', body: '#3f4650', lit: '#7a8595', dark: '#22262c' };

/**
 * `L`, `T`, `R` and `B` are the edges of the block in the tile's middle. The wall reaches from `hx0` to `hx1` across,
 * and from `vy0` to `vy1` down.
 */
interface Plan extends WallJoints {
  /**
   * The block is square: `T` equals `L` and `B` equals `R`.
   */
  L: number;
  T: number;
  R: number;
  B: number;
  /**
   * The reach goes to the tile's edge, 0 or 32, where a neighbour joins, and otherwise stops at
   * the block's own edge.
   */
  hx0: number;
  hx1: number;
  vy0: number;
  vy1: number;
  /**
   * True with a neighbour on just one side, too, so a wall's end is drawn as a short run.
   */
  across: boolean;
  down: boolean;
}

/** A wall of the upgraded materials; `n`, `s`, `w`, `ea` tell which neighbours it joins. */
export function drawWallTier(
  ctx: Surface2D,
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  C: BuildingPalette,
  alpha: number,
  tier: number,
  n: boolean,
  s: boolean,
  w: boolean,
  ea: boolean,
): void {
  // Tier 2 and all above it are steel; the caller comes here only with a tier above 0.
  const isSteel = tier >= 2;
  const material = isSteel ? STEEL : CONCRETE;
  const plan = planOf(material, { n, s, w, ea });
  ctx.save();
  // Centres the 32 px tile in the W by H area; with both at 32 this is simply `sx`, `sy`.
  ctx.translate(sx + W / 2 - MID, sy + H / 2 - MID);
  ctx.fillStyle = 'rgba(0,0,0,0.32)';
  // Goes first, since rim and body must cover all of it but the strip to the right and below.
  fillFootprint(ctx, plan, 0, 3);
  ctx.fillStyle = material.rim;
  fillFootprint(ctx, plan, material.lip, 0);
  ctx.fillStyle = material.body;
  fillFootprint(ctx, plan, 0, 0);
  if (isSteel) drawRibs(ctx, plan, C.acc, alpha);
  else drawSlabs(ctx, plan);
  // Comes after ribs and slabs, because those span the whole thickness and would paint over the
  // light and shade.
  drawBevels(ctx, plan, material);
  const joined = Number(n) + Number(s) + Number(w) + Number(ea);
  // With two neighbours, `n === s` means both are on one line: north and south if true, west and
  // east if false. A corner has just one of `n` and `s`, so it gets a fitting.
  const isStraight = joined === 2 && n === s;
  if (!isStraight) {
    if (isSteel) drawSteelFitting(ctx, joined, C.acc, alpha);
    else drawConcreteCollar(ctx, joined, C.acc, alpha);
  }
  // Damage shows below 60% of full health. A wall under construction is left out, however low its
  // health is.
  if (e.hp < e.maxHp * 0.6 && !e.constructing) {
    traceFootprint(ctx, plan, 0, 0);
    // Marks are placed without regard to the wall's outline, so the clip cuts off what falls
    // beside it. It stays in force until the restore below, so nothing unclipped may be drawn
    // after it.
    ctx.clip();
    if (isSteel) dentSteel(ctx, e);
    else crackConcrete(ctx, e);
  }
  ctx.restore();
}

/**
 * Concrete with only a western neighbour gives `hx0` 0, `hx1` 22.5, `vy0` 9.5, `vy1` 22.5,
 * `across` true and `down` false.
 */
function planOf({ thickness }: Material, joints: WallJoints): Plan {
  const L = MID - thickness / 2;
  const R = MID + thickness / 2;
  const { n, s, w, ea } = joints;
  return {
    ...joints,
    L,
    T: L,
    R,
    B: R,
    hx0: w ? 0 : L,
    hx1: ea ? 32 : R,
    vy0: n ? 0 : L,
    vy1: s ? 32 : R,
    across: w || ea,
    down: n || s,
  };
}

function fillFootprint(ctx: Surface2D, plan: Plan, grow: number, shift: number): void {
  traceFootprint(ctx, plan, grow, shift);
  ctx.fill();
}

/**
 * All parts form one path, so that a shadow isn't darker where they overlap. `grow` widens only sides without a
 * neighbour.
 */
function traceFootprint(ctx: Surface2D, plan: Plan, grow: number, shift: number): void {
  // Leaves the path open for the caller, which either fills it or clips to it.
  const { L, T, R, B, hx0, hx1, vy0, vy1 } = plan;
  ctx.beginPath();
  const add = (x0: number, y0: number, x1: number, y1: number) => {
    // A shadow ends exactly at the neighbour's tile: a shorter one would leave a gap, a longer one would darken the
    // neighbour's wall.
    const left = x0 > 0 ? x0 + shift : 0;
    const top = y0 > 0 ? y0 + shift : 0;
    // With an eastern neighbour, a shadow shifted by 3 would end at 35 and is held at 32; the
    // middle block's edge at 22.5 still moves to 25.5.
    const right = plan.ea ? Math.min(32, x1 + shift) : x1 + shift;
    const bottom = plan.s ? Math.min(32, y1 + shift) : y1 + shift;
    ctx.rect(left, top, right - left, bottom - top);
  };
  // Added for every wall, as one without neighbours has no other part.
  add(L - grow, T - grow, R + grow, B + grow);
  if (plan.across) add(hx0 - (plan.w ? 0 : grow), T - grow, hx1 + (plan.ea ? 0 : grow), B + grow);
  if (plan.down) add(L - grow, vy0 - (plan.n ? 0 : grow), R + grow, vy1 + (plan.s ? 0 : grow));
}

function drawRibs(ctx: Surface2D, plan: Plan, accent: string, alpha: number): void {
  const { L, T, hx0, hx1, vy0, vy1 } = plan;
  // Equals the material's thickness, as `L` lies half of it before the middle.
  const width = 2 * (MID - L);
  if (plan.across) {
    ctx.fillStyle = '#5a6471';
    // Ribs sit on multiples of 3 counted from the tile's edge, not from the wall's end: a wall
    // starting at 10 has its first rib at 12.
    for (let x = Math.ceil(hx0 / 3) * 3; x < hx1; x += 3) ctx.fillRect(x, T, 1, width);
    box(ctx, '#9aa5b3', hx0, MID - 1.5, hx1 - hx0, 3);
    fillFaint(ctx, accent, 0.6, alpha, hx0, MID - 0.5, hx1 - hx0, 1);
  }
  if (plan.down) {
    ctx.fillStyle = '#5a6471';
    for (let y = Math.ceil(vy0 / 3) * 3; y < vy1; y += 3) ctx.fillRect(L, y, width, 1);
    box(ctx, '#9aa5b3', MID - 1.5, vy0, 3, vy1 - vy0);
    fillFaint(ctx, accent, 0.6, alpha, MID - 0.5, vy0, 1, vy1 - vy0);
  }
}

function fillFaint(
  ctx: Surface2D,
  colour: string,
  share: number,
  alpha: number,
  x: number,
  y: number,
  w: number,
  h: number,
): void {
  // Multiplies with the building's own opacity: a share of 0.6 on a building at 0.5 gives 0.3.
  // Afterwards the opacity returns to `alpha`, not to 1, or the later parts of a faint building
  // would be solid.
  ctx.globalAlpha = share * alpha;
  box(ctx, colour, x, y, w, h);
  ctx.globalAlpha = alpha;
}

/**
 * Slabs are 16 px long, with a groove at the start of each.
 */
const JOINTS = [0, 16];
/**
 * Two holes to a slab: 5 and 11 in the first, 21 and 27 in the second.
 */
const EYES = [5, 11, 21, 27];

/** Grooves between the slabs, their lifting holes, and the bar along their edge. */
function drawSlabs(ctx: Surface2D, plan: Plan): void {
  const { L, T, hx0, hx1, vy0, vy1 } = plan;
  const width = 2 * (MID - L);
  if (plan.across) {
    for (const x of JOINTS) {
      // A wall open to the west starts at 9.5, so the groove at 0 would lie outside it.
      if (x < hx0 || x >= hx1) continue;
      box(ctx, '#4c4944', x, T, 1.2, width);
      box(ctx, '#b0a99d', x + 1.2, T, 0.7, width);
    }
    ctx.fillStyle = '#4a4640';
    for (const x of EYES) if (x >= hx0 && x < hx1) ctx.fillRect(x, MID - 0.8, 1.6, 1.6);
    // Starts right below the bevel, which is 3 px for concrete; any higher and the bevel would
    // hide it.
    box(ctx, '#6a7079', hx0, T + 3, hx1 - hx0, 1);
  }
  if (plan.down) {
    for (const y of JOINTS) {
      if (y < vy0 || y >= vy1) continue;
      box(ctx, '#4c4944', L, y, width, 1.2);
      box(ctx, '#b0a99d', L, y + 1.2, width, 0.7);
    }
    ctx.fillStyle = '#4a4640';
    for (const y of EYES) if (y >= vy0 && y < vy1) ctx.fillRect(MID - 0.8, y, 1.6, 1.6);
    box(ctx, '#6a7079', L + 3, vy0, 1, vy1 - vy0);
  }
}

/**
 * Light on outer north and west edges, shade on outer south and east ones; none where a neighbour continues the wall.
 */
function drawBevels(ctx: Surface2D, plan: Plan, { bevel, lit, dark }: Material): void {
  const { L, T, R, B, hx0, hx1, vy0, vy1 } = plan;
  // Light goes first, so that shade wins at the two corners where both meet, top right and bottom
  // left.
  ctx.fillStyle = lit;
  if (plan.across) ctx.fillRect(hx0, T, hx1 - hx0, bevel);
  if (!plan.n) ctx.fillRect(L, T, R - L, bevel);
  if (plan.down) ctx.fillRect(L, vy0, bevel, vy1 - vy0);
  if (!plan.w) ctx.fillRect(L, T, bevel, B - T);
  ctx.fillStyle = dark;
  // Arms and middle are shaded apart: one strip along the whole length would cut across a wall
  // that goes on to the south.
  if (plan.w) ctx.fillRect(hx0, B - bevel, L - hx0, bevel);
  if (plan.ea) ctx.fillRect(R, B - bevel, hx1 - R, bevel);
  if (!plan.s) ctx.fillRect(L, B - bevel, R - L, bevel);
  if (plan.n) ctx.fillRect(R - bevel, vy0, bevel, T - vy0);
  if (plan.s) ctx.fillRect(R - bevel, B, bevel, vy1 - B);
  if (!plan.ea) ctx.fillRect(R - bevel, T, bevel, B - T);
}

/** Half the side of a wall's square fitting: without neighbours, and with some. */
const PILLAR_HALF = 7.5;
/**
 * Just as wide as concrete, and half a pixel more on each side than steel.
 */
const JOINT_HALF = 6.5;

function fillSquare(ctx: Surface2D, half: number, colour: string): void {
  box(ctx, colour, MID - half, MID - half, 2 * half, 2 * half);
}

function drawSteelFitting(ctx: Surface2D, joined: number, accent: string, alpha: number): void {
  const r = joined === 0 ? PILLAR_HALF : JOINT_HALF;
  fillSquare(ctx, r + 1, '#17191d');
  fillSquare(ctx, r, '#4e5763');
  // Warning stripes mark a wall's open end and a wall that stands alone.
  if (joined <= 1) drawChevrons(ctx, r);
  box(ctx, '#8f9aa8', MID - r, MID - r, 2 * r, 1);
  ctx.fillStyle = '#b5bfcc';
  // Bolts sit 2 px in from the corners: with `r` at 6.5 they are at 11.5 and 20.5.
  for (const x of [2 - r, r - 2]) {
    for (const y of [2 - r, r - 2]) fillDisc(ctx, MID + x, MID + y, 0.9);
  }
  fillFaint(ctx, accent, 0.85, alpha, MID - 1.5, MID - 1.5, 3, 3);
}

function drawChevrons(ctx: Surface2D, r: number): void {
  ctx.save();
  ctx.beginPath();
  ctx.rect(MID - r + 1, MID - r + 1, 2 * r - 2, 2 * r - 2);
  // Keeps the slanted stripes inside the plate and leaves 1 px of it as a frame. The inner save
  // and restore drop this clip again without losing the tile's origin.
  ctx.clip();
  fillSquare(ctx, r, '#d9b233');
  ctx.fillStyle = '#1a1a1a';
  ctx.beginPath();
  // Stripes are 2 px wide and 4 px apart, and move right by as much as they go down. They start
  // far left of the plate, since only those reach its lower left corner.
  for (let i = -4; i <= 3; i++) {
    const x = MID + 4 * i;
    ctx.moveTo(x, MID - r);
    ctx.lineTo(x + 2, MID - r);
    ctx.lineTo(x + 2 + 2 * r, MID + r);
    ctx.lineTo(x + 2 * r, MID + r);
    ctx.closePath();
  }
  ctx.fill();
  ctx.restore();
  // Covers the stripes in the middle, as ground for the accent square.
  fillSquare(ctx, 3, '#4e5763');
}

function drawConcreteCollar(ctx: Surface2D, joined: number, accent: string, alpha: number): void {
  const r = joined === 0 ? PILLAR_HALF : JOINT_HALF;
  fillSquare(ctx, r, '#9c968b');
  ctx.fillStyle = '#b8b1a5';
  ctx.fillRect(MID - r, MID - r, 2 * r, 1.5);
  ctx.fillRect(MID - r, MID - r, 1.5, 2 * r);
  ctx.fillStyle = '#6a655d';
  ctx.fillRect(MID - r, MID + r - 1.5, 2 * r, 1.5);
  ctx.fillRect(MID + r - 1.5, MID - r, 1.5, 2 * r);
  disc(ctx, '#4f555d', MID, MID, 2.6);
  ctx.globalAlpha = 0.8 * alpha;
  disc(ctx, accent, MID, MID, 1.3);
  ctx.globalAlpha = alpha;
}

// ---------------------------------------------------------------- battle damage

function dentSteel(ctx: Surface2D, e: Building): void {
  // Above 0.4 here, because of the caller's health limit.
  const lost = 1 - e.hp / e.maxHp;
  const hash = wallHash(e);
  // Two dents at first, four when 75% is lost, five at zero health. Each place depends only on the
  // hash and `i`, so new dents appear without moving the old ones.
  for (let i = 0; i < 1 + Math.floor(4 * lost); i++) {
    const c = Math.imul(hash, Math.imul(i + 3, 4391)) >>> 0;
    // Four bits give 0 to 15, so a place from 8 to 23; `y` takes the next four bits.
    const x = MID + (c & 15) - 8;
    const y = MID + ((c >>> 4) & 15) - 8;
    oval(ctx, `rgba(10,12,16,${0.35 + 0.3 * lost})`, x, y, 2.2, 1.6);
    ctx.strokeStyle = 'rgba(200,210,225,0.35)';
    ctx.lineWidth = 0.6;
    ctx.beginPath();
    // As y grows downwards, this arc is the dent's lower edge, where it catches the light.
    ctx.arc(x, y, 2.2, 0.1 * Math.PI, 0.9 * Math.PI);
    ctx.stroke();
  }
  if (lost > 0.5) scorchSteel(ctx, hash, lost);
}

function scorchSteel(ctx: Surface2D, hash: number, lost: number): void {
  const c = Math.imul(hash, 131) >>> 0;
  const x = MID + (c & 7) - 4;
  const y = MID + ((c >>> 3) & 7) - 4;
  const soot = ctx.createRadialGradient(x, y, 0, x, y, 7);
  soot.addColorStop(0, `rgba(15,10,6,${0.55 * lost})`);
  soot.addColorStop(1, 'rgba(15,10,6,0)');
  // The square just holds the gradient's circle of radius 7, which fades to nothing at its rim, so
  // no edge shows.
  box(ctx, soot, x - 7, y - 7, 14, 14);
}

function crackConcrete(ctx: Surface2D, e: Building): void {
  const lost = 1 - e.hp / e.maxHp;
  const hash = wallHash(e);
  ctx.strokeStyle = `rgba(30,24,18,${0.25 + 0.4 * lost})`;
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  // Only extends the current path, hence the `beginPath` before and the `stroke` after. A loss of
  // 0.5 gives 3 cracks, one of 0.7 gives 4.
  traceCracks(ctx, hash, 2 + Math.floor(3 * lost));
  ctx.stroke();
  // From here on the wall has lost more than 45%, and a piece breaks off.
  if (lost <= 0.45) return;
  const c = Math.imul(hash, 31337) >>> 0;
  const x = MID + (c & 7) - 4;
  const y = MID + ((c >>> 3) & 7) - 4;
  box(ctx, 'rgba(40,36,32,0.55)', x - 3, y - 2, 6, 4);
  // Steel bars, visible where the concrete has broken off.
  ctx.strokeStyle = `rgba(150,80,40,${0.5 + 0.4 * lost})`;
  ctx.lineWidth = 1;
  ctx.beginPath();
  for (const row of [-1, 1]) {
    ctx.moveTo(x - 3, y + row);
    ctx.lineTo(x + 3, y + row);
  }
  ctx.stroke();
}
