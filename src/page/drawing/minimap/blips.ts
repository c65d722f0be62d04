import { isHiddenSubmarine } from '../../../match/vision/known';
import { isEntityVisible } from '../../../match/vision/queries';
import { bldgMemory, isGhostShown } from '../../../match/vision/remembered-buildings';
import { stealthVisible } from '../../../match/vision/stealth';
import type { Entity } from '../../../match/world/entity';
import { type SideKey, SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { clock, field, fog, ground, selection } from '../../../match/world/state';
import { isEnemySide, isPlayerSide } from '../../../match/world/teams';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';

/*
 * All entities on the minimap, as small squares. Late in a match there are about two thousand, so they are written
 * directly into the pixels of a picture. Filling them one by one on a drawing surface would take ten times as long.
 */

/**
 * The work on each new picture is spread over this many frames, so that no frame has to go through all entities. Units
 * take longer than that to move by a pixel.
 */
const FRAMES = 6;

interface BlipPicture {
  ctx: Surface2D;
  image: ImageData;
  /** The image's pixels as packed colours. */
  pixels: Uint32Array;
  width: number;
  height: number;
  /** All entities when the picture was begun, and how many of them are done. */
  crowd: Entity[];
  marked: number;
}

let kept: BlipPicture | null = null;
whenPicturesAreLost(() => void (kept = null));

/** The latest picture of all blips, in the given size; `unit` is the side of the smallest blip, in pixels. */
export function paintBlips(width: number, height: number, unit: number): Picture {
  const isOfSize = kept?.width === width && kept.height === height;
  if (!kept || !isOfSize) kept = makeBlips(width, height);
  // `mmFogDirty` is also set when a match begins: the entities of the last match must not be shown then.
  const isWhole = !isOfSize || fog.mmFogDirty;
  if (isWhole || kept.marked >= kept.crowd.length) begin(kept, 4 * unit);
  const share = isWhole ? kept.crowd.length : Math.ceil(kept.crowd.length / FRAMES);
  markEntities(kept, kept.marked + share, unit);
  if (kept.marked >= kept.crowd.length) kept.ctx.putImageData(kept.image, 0, 0);
  return kept.ctx.canvas;
}

function makeBlips(width: number, height: number): BlipPicture {
  const { ctx } = makePicture(width, height);
  const image = ctx.createImageData(width, height);
  return { ctx, image, pixels: new Uint32Array(image.data.buffer), width, height, crowd: [], marked: 0 };
}

function begin(blips: BlipPicture, memorySize: number): void {
  const { entities } = field;
  blips.crowd.length = entities.length;
  for (let i = 0; i < entities.length; i++) blips.crowd[i] = entities[i];
  blips.marked = 0;
  blips.pixels.fill(0);
  drawing++;
  markMemories(blips, memorySize);
}

/** Fills a square around a world point, in whole pixels. */
function mark({ pixels, width, height }: BlipPicture, wx: number, wy: number, size: number, colour: number): void {
  const side = Math.max(1, Math.round(size));
  const left = Math.round((wx / ground.WORLD_W) * width - size / 2);
  const top = Math.round((wy / ground.WORLD_H) * height - size / 2);
  const right = Math.min(width, left + side);
  const bottom = Math.min(height, top + side);
  for (let y = Math.max(0, top); y < bottom; y++) {
    for (let x = Math.max(0, left); x < right; x++) pixels[y * width + x] = colour;
  }
}

/** Marks remembered buildings, so that a scouted base stays on the map after its scout has left. */
function markMemories(blips: BlipPicture, size: number): void {
  if (fog.noFog) return;
  for (const record of bldgMemory.values()) {
    if (isGhostShown(record)) mark(blips, record.x, record.y, size, lookOf(record.side).memory);
  }
}

/** An own or allied entity flashes for this many seconds after a hit. */
const ALARM_TIME = 1;

const CRITTER_COLOUR = packed(160, 150, 130, 0.5);

function markEntities(blips: BlipPicture, end: number, unit: number): void {
  const pulse = selectionPulse();
  const flash = alarmFlash();
  const { selectedIds } = selection;
  for (; blips.marked < end && blips.marked < blips.crowd.length; blips.marked++) {
    const entity = blips.crowd[blips.marked];
    if (entity.dead) continue;
    if (!entity.isBuilding && entity.def.critter) {
      if (isEntityVisible(entity)) mark(blips, entity.x, entity.y, unit, CRITTER_COLOUR);
      continue;
    }
    const look = lookOf(entity.side);
    if (!isShown(entity, look)) continue;
    const isSelected = selectedIds.has(entity.id);
    const isHit = look.isOwn && clock.animTick - entity.lastHitTime < ALARM_TIME;
    const size = ((entity.isBuilding ? 4 : 2) + (isSelected || isHit ? 2 : 0)) * unit;
    const colour = isSelected ? pulse : isHit ? flash : entity.isBuilding ? look.building : look.unit;
    mark(blips, entity.x, entity.y, size, colour);
  }
}

/** Enemies and civilians are on the map only while the player sees them. */
function isShown(entity: Entity, look: SideLook): boolean {
  if (!look.isEnemy && entity.side !== 'neutral') return true;
  if (!fog.noFog && !isEntityVisible(entity)) return false;
  return !look.isEnemy || entity.isBuilding || (!isHiddenSubmarine(entity) && stealthVisible(entity));
}

// ---------------------------------------------------------------- colours

/** How a side appears in the present drawing. */
interface SideLook {
  /** The drawing for which this was worked out: seats, teams and the local side can change before the next one. */
  drawing: number;
  isEnemy: boolean;
  /** Ours, an ally's or neutral. */
  isOwn: boolean;
  building: number;
  memory: number;
  unit: number;
}

const sideLooks = new Map<SideKey, SideLook>();
let drawing = 0;

const NO_COLOUR = '#888888';

function lookOf(side: SideKey): SideLook {
  let look = sideLooks.get(side);
  if (!look) {
    look = { drawing: -1, isEnemy: false, isOwn: false, building: 0, memory: 0, unit: 0 };
    sideLooks.set(side, look);
  }
  if (look.drawing === drawing) return look;
  const slot = getSlot(side);
  const colours = slot && SLOT_COLORS[slot.colorIdx];
  look.drawing = drawing;
  look.isEnemy = isEnemySide(side);
  look.isOwn = isPlayerSide(side);
  look.building = packedHex(colours?.minimap ?? NO_COLOUR, 1);
  look.memory = packedHex(colours?.minimap ?? NO_COLOUR, 0.5);
  look.unit = packedHex(colours?.minimapUnit ?? NO_COLOUR, 1);
  return look;
}

function packedHex(colour: string, alpha: number): number {
  const value = Number.parseInt(colour.slice(1), 16);
  return packed(value >> 16, (value >> 8) & 255, value & 255, alpha);
}

/** A colour in the byte order of an image's pixels. */
function packed(red: number, green: number, blue: number, alpha: number): number {
  return ((Math.round(alpha * 255) << 24) | (blue << 16) | (green << 8) | red) >>> 0;
}

/** A blue that pulses twice a second. */
function selectionPulse(): number {
  const wave = 0.5 + 0.5 * Math.sin(4 * Math.PI * clock.animTick);
  return packed(68, 170, 255, 0.5 + 0.5 * wave);
}

/** A red that flashes six times a second. */
function alarmFlash(): number {
  const wave = 0.5 + 0.5 * Math.sin(12 * Math.PI * clock.animTick);
  return packed(255, Math.floor(60 + 60 * wave), Math.floor(40 * wave), 1);
}
