import type { SlotColor } from '../../../../match/world/match-setup';
import type { MaterialName } from './meshes';
import { BW } from './pose';

export interface Material {
  rgb: readonly [number, number, number];
  /** How strongly it reflects the light. */
  shine: number;
  /** Its colours by brightness and heat. */
  fills: string[];
}

/** Steps per unit of brightness, the brightest step, and steps per unit of heat. */
const BRIGHT_STEPS = 32;
const BRIGHTEST = 63;
const HEAT_STEPS = 8;

const teams = new Map<string, Record<MaterialName, Material>>();

/** What a team's walkers are made of. */
export function bwMats({ col, dcol }: SlotColor): Record<MaterialName, Material> {
  const key = col + dcol;
  let materials = teams.get(key);
  if (!materials) {
    materials = {
      gm: metal([92, 98, 102], 0.4),
      dk: metal([54, 58, 62], 0.28),
      st: metal([112, 118, 120], 0.55),
      tm: metal(mixed(col, 0.8, [96, 100, 96]), 0.25),
      td: metal(mixed(dcol, 0.7, [56, 58, 60]), 0.2),
      bl: metal([58, 60, 62], 0.75),
      hz: metal([190, 150, 48], 0.2),
      gl: metal(BW.glow, 0),
    };
    teams.set(key, materials);
  }
  return materials;
}

/**
 * A material's colour at a brightness (1 is its own colour) and a heat. Both are rounded to steps, so that each colour
 * is computed only once.
 */
export function bwCol({ rgb: [r, g, b], fills }: Material, brightness: number, heat: number): string {
  const bright = Math.min(BRIGHTEST, Math.max(0, Math.floor(brightness * BRIGHT_STEPS + 0.5)));
  const hot = heat > 0 ? Math.floor(heat * HEAT_STEPS + 0.5) : 0;
  const share = bright / BRIGHT_STEPS;
  const glow = hot / HEAT_STEPS;
  const channel = (value: number) => Math.trunc(Math.min(255, value));
  fills[bright * (HEAT_STEPS + 1) + hot] ??=
    `rgb(${channel(r * share + 230 * glow)},${channel(g * share + 95 * glow ** 2)},${channel(b * share + 18 * glow ** 2)})`;
  return fills[bright * (HEAT_STEPS + 1) + hot];
}

function metal(rgb: readonly [number, number, number], shine: number): Material {
  return { rgb, shine, fills: [] };
}

/** Mixes a #rrggbb colour with grey, so that the walker's paint looks worn. */
function mixed(colour: string, share: number, grey: readonly number[]): [number, number, number] {
  const hex = Number.parseInt(colour.slice(1), 16);
  const rgb = [hex >> 16, (hex >> 8) & 255, hex & 255];
  return rgb.map((value, i) => value * share + grey[i] * (1 - share)) as [number, number, number];
}
