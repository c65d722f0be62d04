import { issueMove } from '../orders/moves';
import type { Entity, Stray, Unit } from '../world/entity';
import { isStray } from '../world/entity';
import { distSq } from '../world/geometry';
import { gridQuery } from '../world/grids';
import { hooks } from '../world/hooks';
import { perMatch } from '../world/per-match';
import { cosmeticRandom, random } from '../world/random';
import { clock, field } from '../world/state';
import { baseNear, isOpenLand } from './wildlife';

/*
 * Ommet and Varlo live in the middle of every map. They wander about, exercise, work at a laptop, and chat when they
 * meet. The host sends neither their names nor what they do, so a guest's machine works that out itself.
 */

/**
 * Half the width and height of the ellipse that a jogger runs around, in px, and the angle between two points on it, in
 * radians.
 */
const LAP_X = 42;
const LAP_Y = 30;
const LAP_STEP = Math.PI / 3;

/** Chance that an idle civilian starts an activity, and that a stroll leads to the other civilian. */
const ACT_CHANCE = 0.4;
const BUDDY_CHANCE = 0.3;
/** No stroll ends nearer than this to a side's building, px. */
const SHY_OF_BUILDINGS = Math.sqrt(4800);
/** Civilians this close together chat, in px. */
const CHAT_DISTANCE = 30;

/** A random time: `least` seconds plus up to `more`. */
function seconds(least: number, more: number, roll = random): number {
  return least + more * roll();
}

/** Updates a civilian for `dt` seconds, on the machine that runs the match. */
export function civHostTick(e: Stray, dt: number): void {
  const isStanding = !e.dead && e.state === 'idle';
  // A jog goes on after the civilian has run away or fallen; other activities end.
  if (e.creature.civAct !== 'jog' && (!isStanding || e.knockdown > 0)) e.creature.civAct = null;
  if (e.creature.civWander && isStanding) passTime(e, dt);
  civChatTick(e, dt);
}

function passTime(e: Stray, dt: number): void {
  if (e.creature.civAct === 'jog') runOn(e);
  else if (e.creature.civAct) stayAtIt(e, dt, random);
  if (e.creature.civAct) return;
  if (e.creature.civWanderTimer === 0) e.creature.civWanderTimer = seconds(3, 5);
  e.creature.civWanderTimer -= dt;
  if (e.creature.civWanderTimer > 0) return;
  if (!e.creature.civBubble && random() < ACT_CHANCE) startAct(e);
  else stroll(e);
}

/** Sends a jogger to the next point of the lap, or ends the jog. */
function runOn(e: Stray): void {
  e.creature.civActN--;
  if (e.creature.civActN < 0) {
    e.creature.civAct = null;
    e.creature.civWanderTimer = seconds(3, 4);
    return;
  }
  e.creature.civJogA += LAP_STEP * e.creature.civJogDir;
  const x = e.creature.civJogX + LAP_X * Math.cos(e.creature.civJogA);
  const y = e.creature.civJogY + LAP_Y * Math.sin(e.creature.civJogA);
  if (isOpenLand(x, y)) issueMove(e, x, y);
  else e.creature.civAct = null;
}

/** Push-ups and the laptop end after a set time. */
function stayAtIt(e: Stray, dt: number, roll: () => number): void {
  e.creature.civActT -= dt;
  if (e.creature.civActT > 0) return;
  e.creature.civAct = null;
  e.creature.civWanderTimer = seconds(3, 4, roll);
}

function startAct(e: Stray): void {
  const roll = random();
  if (roll < 0.34) {
    e.creature.civAct = 'pushups';
    e.creature.civActT = seconds(5, 4);
    e.facingAngle = random() < 0.5 ? 0 : Math.PI;
  } else if (roll < 0.67) {
    e.creature.civAct = 'laptop';
    e.creature.civActT = seconds(6, 7);
    // Towards the camera.
    e.facingAngle = Math.PI / 2;
  } else {
    e.creature.civAct = 'jog';
    e.creature.civActN = 8 + Math.floor(7 * random());
    e.creature.civJogDir = random() < 0.5 ? 1 : -1;
    e.creature.civJogA = random() * 2 * Math.PI;
    e.creature.civJogX = e.x - LAP_X * Math.cos(e.creature.civJogA);
    e.creature.civJogY = e.y - LAP_Y * Math.sin(e.creature.civJogA);
  }
}

function stroll(e: Stray): void {
  e.creature.civWanderTimer = seconds(4, 8);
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

function isOfThePair(entity: Entity): boolean {
  return entity.creature?.civWander === true && !entity.dead;
}

// ---------------------------------------------------------------- what a guest makes of it

/** Above these speeds, px/s, a civilian counts as jogging or walking; his real speeds are 66 and 30. */
const JOGGING = 48;
const WALKING = 8;
/** A guest still shows a jog for this many seconds after the civilian has slowed down. */
const JOG_HOLD = 0.6;
const NAMES = ['Ommet', 'Varlo'];

/**
 * Updates a civilian on a guest's machine. It shows a jog when he moves fast, but picks his other activities at random,
 * so guest and host may show different ones.
 */
export function civGuestTick(e: Stray, dt: number): void {
  if (!e.creature.civWander && !namePairWhenDue(e, dt)) return;
  if (!e.dead) guessAct(e, dt);
  civChatTick(e, dt);
}

const pairless = perMatch(() => ({
  /** Seconds until a guest's machine searches for the pair again. Every civilian without a name counts them down. */
  civGuestScanT: 0,
}));

/**
 * Gives the two civilians who came from the host their names, when the next search for them is due; true if `e` is one
 * of them. The lower id gets the first name, as on every machine.
 */
function namePairWhenDue(e: Stray, dt: number): boolean {
  if (e.dead || e.side !== 'neutral') return false;
  pairless.civGuestScanT -= dt;
  if (pairless.civGuestScanT > 0) return false;
  pairless.civGuestScanT = 1;
  const pair = (field.entities as Stray[])
    .filter((other) => other.type === 'CIVILIAN' && other.side === 'neutral' && !other.dead)
    .sort((a, b) => a.id - b.id)
    .slice(0, 2);
  if (pair.length < 2) return false;
  for (let i = 0; i < 2; i++) {
    pair[i].creature.civName = NAMES[i];
    pair[i].creature.civWander = true;
  }
  return pair.includes(e);
}

/** Tells from a civilian's speed what he is doing, and finds him a pastime while he stands. */
function guessAct(e: Stray, dt: number): void {
  const step = clock.simDt > 0 ? clock.simDt : 1 / 60;
  e.creature.civSpd = 0.8 * e.creature.civSpd + (0.2 * Math.hypot(e.vx, e.vy)) / step;
  if (e.creature.civSpd > JOGGING) {
    e.creature.civAct = 'jog';
    e.creature.civActT = JOG_HOLD;
  } else if (e.creature.civAct === 'jog') {
    e.creature.civActT -= dt;
    if (e.creature.civActT <= 0) e.creature.civAct = null;
  } else if (e.creature.civSpd > WALKING || e.state !== 'idle' || e.knockdown > 0) e.creature.civAct = null;
  else if (e.creature.civAct) stayAtIt(e, dt, cosmeticRandom);
  else if (!e.creature.civBubble) pickPastime(e, dt);
}

function pickPastime(e: Stray, dt: number): void {
  if (e.creature.civWanderTimer === 0) e.creature.civWanderTimer = seconds(3, 5, cosmeticRandom);
  e.creature.civWanderTimer -= dt;
  if (e.creature.civWanderTimer > 0) return;
  e.creature.civWanderTimer = seconds(4, 8, cosmeticRandom);
  if (cosmeticRandom() >= ACT_CHANCE) return;
  const isExercising = cosmeticRandom() < 0.5;
  e.creature.civAct = isExercising ? 'pushups' : 'laptop';
  e.creature.civActT = isExercising ? seconds(5, 4, cosmeticRandom) : seconds(6, 7, cosmeticRandom);
}

// ---------------------------------------------------------------- small talk

const smallTalk = perMatch(() => ({
  /** Who talks in this chat: 1 for the civilian who started it, 0 for the other. It changes with every chat. */
  civSpeaker: 0,
  /** Whose mumble is playing. */
  civTalker: null as Unit | null,
}));

function civChatTick(e: Stray, dt: number): void {
  if (canChat(e) && !e.creature.civBubble) openChat(e);
  if (e.creature.civBubble) {
    e.creature.civBubble.age += dt;
    if (e.creature.civBubble.age >= e.creature.civBubble.duration) e.creature.civBubble = null;
  }
  if (e !== smallTalk.civTalker) return;
  // The voice has to get quieter when the camera moves or zooms away.
  if (!e.dead && e.creature.civBubble) hooks.updateCivMumble?.(e.x, e.y);
  else hush();
}

function canChat(e: Stray): boolean {
  return isOfThePair(e) && e.state === 'idle' && !e.creature.civAct;
}

function openChat(e: Stray): void {
  const near = gridQuery(e.x, e.y, CHAT_DISTANCE);
  for (let i = 0; i < near.length; i++) {
    const other = near[i];
    if (other === e || !isStray(other) || !canChat(other)) continue;
    if (distSq(other, e) >= CHAT_DISTANCE * CHAT_DISTANCE) continue;
    // A chatting civilian starts no activity, so this duration affects the match and needs `random`.
    e.creature.civBubble = { age: 0, duration: seconds(3, 2) };
    other.creature.civBubble = { age: 0, duration: seconds(3, 2) };
    smallTalk.civSpeaker = 1 - smallTalk.civSpeaker;
    const talker = smallTalk.civSpeaker === 1 ? e : other;
    smallTalk.civTalker = talker;
    hooks.playCivMumble?.(talker.creature.civName, talker.x, talker.y);
    return;
  }
}

function hush(): void {
  hooks.stopCivMumble?.();
  smallTalk.civTalker = null;
}

/** Silences a talker who has died: `civChatTick`, which would do it, no longer runs for the dead. */
export function hushDeadTalker(): void {
  if (smallTalk.civTalker?.dead) hush();
}
