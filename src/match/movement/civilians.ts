import { issueMove } from '../orders/moves';
import type { Unit } from '../world/entity';
import { _gridQuery } from '../world/grids';
import { hooks } from '../world/hooks';
import { cosmeticRandom, random } from '../world/random';
import { clock, field } from '../world/state';
import { baseNear, isOpenLand } from './wildlife';

/*
 * Ommet and Varlo live in the middle of every map. They wander about, exercise, work at a laptop, and chat when they
 * meet. A guest is told where they are and works out the rest for itself.
 */

/** The ellipse that a jog goes round, and the share of a turn from one lap point to the next. */
const LAP_X = 42;
const LAP_Y = 30;
const LAP_STEP = Math.PI / 3;

/** Chance that a civilian who stands about starts something, and that he looks for the other instead of strolling. */
const ACT_CHANCE = 0.4;
const BUDDY_CHANCE = 0.3;
/** No walk ends as near as this to a side's building. */
const SHY_OF_BUILDINGS = Math.sqrt(4800);
/** Who stands this close together talks. */
const CHAT_DISTANCE = 30;

/** A stretch of time by chance: `least` seconds and up to `more` on top. */
function seconds(least: number, more: number, roll = random): number {
  return least + more * roll();
}

/** A civilian's life for `dt` seconds, where the match is decided. */
export function civHostTick(e: Unit, dt: number): void {
  const isStanding = !e.dead && e.state === 'idle';
  // A jog outlasts a flight from danger.
  if (e._civAct !== 'jog' && (!isStanding || e.knockdown > 0)) e._civAct = null;
  if (e._civWander && isStanding) passTime(e, dt);
  _civChatTick(e, dt);
}

function passTime(e: Unit, dt: number): void {
  if (e._civAct === 'jog') runOn(e);
  else if (e._civAct) stayAtIt(e, dt, random);
  if (e._civAct) return;
  if (e._civWanderTimer === 0) e._civWanderTimer = seconds(3, 5);
  e._civWanderTimer -= dt;
  if (e._civWanderTimer > 0) return;
  if (!e._civBubble && random() < ACT_CHANCE) startAct(e);
  else stroll(e);
}

/** To the next point of the lap. */
function runOn(e: Unit): void {
  e._civActN--;
  if (e._civActN < 0) {
    e._civAct = null;
    e._civWanderTimer = seconds(3, 4);
    return;
  }
  e._civJogA += LAP_STEP * e._civJogDir;
  const x = e._civJogX + LAP_X * Math.cos(e._civJogA);
  const y = e._civJogY + LAP_Y * Math.sin(e._civJogA);
  if (isOpenLand(x, y)) issueMove(e, x, y);
  else e._civAct = null;
}

/** Push-ups and the laptop take their time. */
function stayAtIt(e: Unit, dt: number, roll: () => number): void {
  e._civActT -= dt;
  if (e._civActT > 0) return;
  e._civAct = null;
  e._civWanderTimer = seconds(3, 4, roll);
}

function startAct(e: Unit): void {
  const roll = random();
  if (roll < 0.34) {
    e._civAct = 'pushups';
    e._civActT = seconds(5, 4);
    e.facingAngle = random() < 0.5 ? 0 : Math.PI;
  } else if (roll < 0.67) {
    e._civAct = 'laptop';
    e._civActT = seconds(6, 7);
    // Towards the camera.
    e.facingAngle = Math.PI / 2;
  } else {
    e._civAct = 'jog';
    e._civActN = 8 + Math.floor(7 * random());
    e._civJogDir = random() < 0.5 ? 1 : -1;
    e._civJogA = random() * 2 * Math.PI;
    e._civJogX = e.x - LAP_X * Math.cos(e._civJogA);
    e._civJogY = e.y - LAP_Y * Math.sin(e._civJogA);
  }
}

function stroll(e: Unit): void {
  e._civWanderTimer = seconds(4, 8);
  const buddy = random() < BUDDY_CHANCE ? buddyOf(e) : undefined;
  let x: number;
  let y: number;
  if (buddy) {
    x = buddy.x + (random() * 2 - 1) * 10;
    y = buddy.y + (random() * 2 - 1) * 10;
  } else {
    const angle = random() * 2 * Math.PI;
    const distance = 30 + 60 * random();
    x = e.x + Math.cos(angle) * distance;
    y = e.y + Math.sin(angle) * distance;
  }
  if (isOpenLand(x, y) && !baseNear(x, y, SHY_OF_BUILDINGS)) issueMove(e, x, y);
}

function buddyOf(e: Unit): Unit | undefined {
  for (const other of field.entities) if (other !== e && isOfThePair(other)) return other as Unit;
  return undefined;
}

function isOfThePair(entity: { _civWander: boolean; dead: boolean }): boolean {
  return entity._civWander && !entity.dead;
}

// ---------------------------------------------------------------- what a guest makes of it

/** Between the walk at 30 px a second and the jog at 66. */
const JOGGING = 48;
const WALKING = 8;
/** A jog is held for so long after the last fast frame. */
const JOG_HOLD = 0.6;
const NAMES = ['Ommet', 'Varlo'];

/** What a guest's machine shows of a civilian. Its dice follow the host's odds, not its outcomes. */
export function civGuestTick(e: Unit, dt: number): void {
  if (!e._civWander && !getsName(e, dt)) return;
  if (!e.dead) guessAct(e, dt);
  _civChatTick(e, dt);
}

/** Seconds until a guest looks again for a pair without names. */
let _civGuestScanT = 0;

/** Names the pair that a host's records brought in: he who was made first has the lower id everywhere. */
function getsName(e: Unit, dt: number): boolean {
  if (e.dead || e.side !== 'neutral') return false;
  _civGuestScanT -= dt;
  if (_civGuestScanT > 0) return false;
  _civGuestScanT = 1;
  const pair = field.entities
    .filter((other) => other.type === 'CIVILIAN' && other.side === 'neutral' && !other.dead)
    .sort((a, b) => a.id - b.id)
    .slice(0, 2);
  if (pair.length < 2) return false;
  for (let i = 0; i < 2; i++) {
    pair[i]._civName = NAMES[i];
    pair[i]._civWander = true;
  }
  return pair.includes(e);
}

/** Tells from a civilian's speed what he is doing, and finds him a pastime while he stands. */
function guessAct(e: Unit, dt: number): void {
  const step = clock._simDt > 0 ? clock._simDt : 1 / 60;
  e._civSpd = 0.8 * e._civSpd + (0.2 * Math.hypot(e.vx, e.vy)) / step;
  if (e._civSpd > JOGGING) {
    e._civAct = 'jog';
    e._civActT = JOG_HOLD;
  } else if (e._civAct === 'jog') {
    e._civActT -= dt;
    if (e._civActT <= 0) e._civAct = null;
  } else if (e._civSpd > WALKING || e.state !== 'idle' || e.knockdown > 0) e._civAct = null;
  else if (e._civAct) stayAtIt(e, dt, cosmeticRandom);
  else if (!e._civBubble) pickPastime(e, dt);
}

function pickPastime(e: Unit, dt: number): void {
  if (e._civWanderTimer === 0) e._civWanderTimer = seconds(3, 5, cosmeticRandom);
  e._civWanderTimer -= dt;
  if (e._civWanderTimer > 0) return;
  e._civWanderTimer = seconds(4, 8, cosmeticRandom);
  if (cosmeticRandom() >= ACT_CHANCE) return;
  const isExercising = cosmeticRandom() < 0.5;
  e._civAct = isExercising ? 'pushups' : 'laptop';
  e._civActT = isExercising ? seconds(5, 4, cosmeticRandom) : seconds(6, 7, cosmeticRandom);
}

// ---------------------------------------------------------------- small talk

/** Flips at every chat: 1 lets the one who opened it talk, 0 the other. */
let _civSpeaker: 0 | 1 = 0;
/** Whose mumble is playing. */
let _civTalker: Unit | null = null;

function _civChatTick(e: Unit, dt: number): void {
  if (canChat(e) && !e._civBubble) openChat(e);
  if (e._civBubble) {
    e._civBubble.age += dt;
    if (e._civBubble.age >= e._civBubble.duration) e._civBubble = null;
  }
  if (e !== _civTalker) return;
  // Panning or zooming away takes the voice along.
  if (!e.dead && e._civBubble) hooks.updateCivMumble?.(e.x, e.y);
  else hush();
}

function canChat(e: Unit): boolean {
  return isOfThePair(e) && e.state === 'idle' && !e._civAct;
}

function openChat(e: Unit): void {
  const near = _gridQuery(e.x, e.y, CHAT_DISTANCE);
  for (let i = 0; i < near.length; i++) {
    const other = near[i];
    if (other === e || !canChat(other)) continue;
    if ((other.x - e.x) ** 2 + (other.y - e.y) ** 2 >= CHAT_DISTANCE * CHAT_DISTANCE) continue;
    // Who has a bubble starts nothing else, so its length decides what happens.
    e._civBubble = { age: 0, duration: seconds(3, 2) };
    other._civBubble = { age: 0, duration: seconds(3, 2) };
    _civSpeaker = _civSpeaker === 0 ? 1 : 0;
    _civTalker = _civSpeaker === 1 ? e : other;
    hooks.playCivMumble?.(_civTalker._civName, _civTalker.x, _civTalker.y);
    return;
  }
}

function hush(): void {
  hooks.stopCivMumble?.();
  _civTalker = null;
}

/** Silences a talker who has died: the dead have no turn in which they would fall silent. */
export function hushDeadTalker(): void {
  if (_civTalker?.dead) hush();
}

/** Nobody of the last match talks on into the next. */
export function resetCivilians(): void {
  hush();
}
