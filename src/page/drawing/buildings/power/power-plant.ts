/*
 * Shows the power plant as one animated picture when its sprites can be used, and otherwise builds
 * the station from isometric parts around the footprint's middle. What is painted later covers
 * what came before, so pipes precede the cylinders at their ends. Game time and a seed from the
 * tile drive the moving parts; during construction there is no steam and the fans stand still.
 */
import type { Building } from '../../../../match/world/entity';
import { clock } from '../../../../match/world/state';
import { disc } from '../../brush';
import { powerPlantFrames, powerPlantSprites } from '../../sprites/sets';
import { surface } from '../../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../../types';
import {
  isoBox,
  isoCabin,
  isoCyl,
  isoG,
  isoGround,
  isoPipe,
  isoPoly,
  isoPuffs,
  isoRoofFan,
  isoTransformer,
  isoWellhead,
} from '../isometric';
import { rigNav } from '../rig';
import { lodTileOf } from '../seed-tile';
import { drawPlantPicture } from './picture';

const PIPE = '#d8dadc';
const STEAM = '#f4f6f8';

/** A geothermal station: steam from wells drives turbines in a hall. The hall has the owner's colours. */
export function drawBuilding_POWER_PLANT(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const cx = sx + W / 2;
  const cy = sy + H / 2;
  // Counts eight frames per game second without wrapping, because `drawPlantPicture` takes the
  // remainder: at 2.5 s this is 20, which in a set of 12 frames selects frame 8.
  const frame = Math.floor(8 * clock.gameTime);
  const look = { key: 'pp_sh', size: 80, up: 44, dx: 2, dy: 4, inner: 8, outer: 44, dark: 0.35 };
  if (drawPlantPicture(ctx, e, powerPlantFrames.anim, powerPlantSprites.loaded, frame, cx, cy, look)) return;
  ctx.save();
  ctx.translate(cx, cy);
  drawStation(ctx, e, C, alpha);
  ctx.restore();
  // `restore` brings back the opacity from before `save`, so the look's own opacity is set again
  // here.
  ctx.globalAlpha = alpha;
}

function drawStation(ctx: Surface2D, e: Building, C: BuildingPalette, alpha: number): void {
  const t = clock.gameTime;
  const running = !e.constructing;
  const { tx, ty } = lodTileOf(e);
  // The phase for lights and steam: tile (2, 1) gives 2.5 and tile (1, 4) gives 5.1, which keeps
  // neighbours out of step.
  const sd = 0.7 * tx + 1.1 * ty;
  isoGround(0, 0, 1, 1, 131 * tx + 7 * ty, '#4d4a42');
  isoPipe(
    [
      [0.15, 0.1],
      [0.3, 0.1],
      [0.3, 0.7],
    ],
    2,
    PIPE,
    1.6,
  );
  // A missing or zero level counts as 1 and gives two wells; level 2 gives three, and from level 3
  // on there are four.
  for (let i = 0; i < Math.min(4, 1 + (e.upgradeLevel || 1)); i++) {
    const b = 0.1 + 0.22 * i;
    // The first well needs no branch, since the collecting pipe already starts beside it.
    if (i > 0)
      isoPipe(
        [
          [0.15, b],
          [0.3, b],
        ],
        2,
        PIPE,
        1.4,
      );
    const vent = isoWellhead(0.1, b, C.acc);
    if (running) isoPuffs(vent.x, vent.y, t, sd + 5 * i, STEAM, 4, 9, -1.5, 1, 0.5, alpha);
  }
  isoPipe(
    [
      [0.3, 0.2],
      [0.44, 0.2],
    ],
    2,
    PIPE,
    1.4,
  );
  isoPipe(
    [
      [0.44, 0.28],
      [0.6, 0.28],
      [0.6, 0.42],
    ],
    2,
    PIPE,
    1.4,
  );
  isoCyl(0.44, 0.2, 0.045, 16, '#a9a49a');
  isoCyl(0.57, 0.2, 0.045, 16, '#a9a49a');
  drawTurbineHall(C);
  drawCoolingTower(t, sd, running, alpha);
  isoTransformer(0.86, 0.72);
  isoCabin(0.04, 0.86, 0.28, 0.96, 5);
  disc(ctx, e.powered ? '#00dd66' : '#cc2222', ...isoG(0.96, 0.5, 5), 1.1);
  // The height 16 must match that of the first cylinder, or the light leaves its top.
  const [x, y] = isoG(0.44, 0.2, 16);
  rigNav(x, y - 1.5, t, sd, '#ff5544', alpha);
}

function drawTurbineHall(C: BuildingPalette): void {
  isoBox(0.62, 0.36, 0.96, 0.64, 12, C.lite, C.mid, C.dark);
  for (let i = 0; i < 4; i++) {
    const a0 = 0.66 + 0.07 * i;
    const a1 = a0 + 0.04;
    const light = [isoG(a0, 0.4, 12), isoG(a1, 0.4, 12), isoG(a1, 0.6, 12), isoG(a0, 0.6, 12)];
    isoPoly(light, 'rgba(255,255,255,0.18)');
  }
}

function drawCoolingTower(t: number, sd: number, running: boolean, alpha: number): void {
  isoBox(0.32, 0.7, 0.86, 0.9, 7, '#8a9196', '#6f767b', '#4d5358');
  // The offset `i` gives each fan a different starting angle, and it is all that remains while the
  // plant isn't running.
  for (let i = 0; i < 4; i++) isoRoofFan(0.4 + 0.13 * i, 0.8, 7, 0.05, running ? 5 * t + i : i);
  if (!running) return;
  for (const [a, seed] of [
    [0.46, sd + 9],
    [0.72, sd + 4],
  ] as const) {
    const [x, y] = isoG(a, 0.8, 7);
    isoPuffs(x, y - 2, t, seed, STEAM, 3, 9, 1, 2, 0.35, alpha);
  }
}
