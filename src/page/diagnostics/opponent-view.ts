import { liveDirective } from '../../match/opponents/strategy/directive';
import type { Directive } from '../../match/opponents/strategy/memory';
import { opponentOf, type Turn } from '../../match/opponents/turn';
import { type SideKey, SLOT_COLORS } from '../../match/world/match-setup';
import { getOil } from '../../match/world/oil';
import { getAISlots, type Slot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { isPlayerSide } from '../../match/world/teams';
import { clockText } from '../ui/clock-text';
import { byId, type Child, el } from '../ui/element';
import { countSide, type Figures, thoughtOf } from './opponent-figures';

/**
 * Milliseconds between two updates of a card. This is real time, so that cards are also drawn while the match is
 * paused.
 */
const DBG_AI_INTERVAL_MS = 250;

type Draw = () => HTMLElement;

/** The current round of updates. Drawing all cards would take too long for one frame, so each frame draws one card. */
const round = { startedAt: Number.NEGATIVE_INFINITY, cards: [] as Draw[], drawn: 0 };

/** Clears the tab; the next frame starts with the first card again. */
export function resetDebugAI(): void {
  Object.assign(round, { startedAt: Number.NEGATIVE_INFINITY, cards: [], drawn: 0 });
  byId('debug-ai-content').replaceChildren();
}

/** Draws the next card, if one is due. */
export function updateDebugAI(): void {
  const content = byId('debug-ai-content');
  if (round.drawn === round.cards.length) {
    const now = performance.now();
    if (now - round.startedAt < DBG_AI_INTERVAL_MS) return;
    Object.assign(round, { startedAt: now, cards: opponentCards(), drawn: 0 });
    while (content.children.length > round.cards.length) content.lastElementChild!.remove();
  }
  const card = round.cards[round.drawn]?.();
  if (!card) return;
  const before = content.children[round.drawn++];
  if (before) before.replaceWith(card);
  else content.append(card);
}

/** In a multiplayer match without cheats, the plans of enemy computers stay hidden, even from the host. */
export function isMindHidden(side: SideKey): boolean {
  return match.isMultiplayer && !match.mpAllowCheats && !isPlayerSide(side);
}

/** A card for each computer opponent that runs on this machine. */
function opponentCards(): Draw[] {
  const seats = getAISlots();
  if (seats.length === 0) return [() => el('p', {}, 'No AI players active')];
  // A guest has the opponents only as they were at the start: the host runs them.
  if (match.isMultiplayer && !match.isHost) return [];
  const cards: Draw[] = [];
  let hidden = 0;
  for (const slot of seats) {
    const t = opponentOf(slot.side);
    if (!t) continue;
    if (isMindHidden(slot.side)) hidden++;
    else cards.push(() => card(slot, t));
  }
  if (hidden > 0) cards.push(() => hiddenFoes(hidden));
  return cards;
}

function hiddenFoes(count: number): HTMLElement {
  const whom = `${count} enemy AI${count === 1 ? '' : 's'}`;
  return el('p', {}, `Cheats are off in this match (lobby setting): ${whom} hidden`);
}

function card(slot: Slot, t: Turn): HTMLElement {
  const figures = countSide(slot.side);
  const plan = liveDirective(t);
  const made = el(
    'article',
    {},
    head(slot, t),
    el('p', {}, '💭 ', el('em', {}, thoughtOf(t, plan, figures))),
    economy(t, figures),
    army(figures),
    buildings(figures),
    turrets(figures),
    launchers(figures),
    mood(t, plan),
    plan && wishes(plan),
    waves(t),
    t.military.rageMeter !== null && rage(Math.floor(t.military.rageMeter)),
  );
  made.style.borderColor = SLOT_COLORS[slot.colorIdx].minimap;
  return made;
}

/** Items side by side, with a bar between them; absent ones leave no gap. */
function line(...items: (Child | Child[])[]): HTMLElement {
  const present = items.filter((item) => item !== false && item !== null && item !== undefined);
  return el('p', {}, ...present.flatMap((item, i) => (i === 0 ? item : [' | ', ...[item].flat()])));
}

/** A value, highlighted by the class `tone` if there is one. */
function marked(reading: string | number, tone: string | false): Child {
  return tone ? el('span', { class: tone }, reading) : reading;
}

function head({ side, name, colorIdx, sharedControl }: Slot, { pDef, phase, phaseTimer }: Turn): HTMLElement {
  const label = el('b', {}, name || side);
  label.style.color = SLOT_COLORS[colorIdx].hud;
  const isOwn = side === match.localSide || sharedControl;
  return el(
    'header',
    {},
    label,
    isOwn && el('small', {}, 'YOUR AI'),
    el('span', { class: 'personality' }, pDef.label),
    el('span', {}, `Phase ${phase}`),
    el('span', {}, clockText(phaseTimer)),
  );
}

function economy({ side }: Turn, { byType, power: { supply, draw } }: Figures): HTMLElement {
  const free = supply - draw;
  return line(`💰 Oil: ${Math.floor(getOil(side))}`, `⛽ Derricks: ${byType.OIL_DERRICK ?? 0}`, [
    '⚡ Power: ',
    marked(free, free < 5 && 'bad'),
    `/${supply} (used ${draw})`,
  ]);
}

function army({ units, infantry, vehicles, air, sea, idle, attacking, retreating }: Figures): HTMLElement {
  const fleeing = retreating > 0 ? ` Retreating: ${retreating}` : '';
  return line(
    `🪖 Army: ${units} (🏃${infantry} 🚗${vehicles} ✈${air} 🚢${sea})`,
    `Idle: ${idle} Attacking: ${attacking}${fleeing}`,
  );
}

function buildings({ buildings, underConstruction, byType }: Figures): HTMLElement {
  const { VEHICLE_FACTORY = 0, AIRFIELD = 0, NAVAL_DOCK = 0 } = byType;
  return line(
    `🏗 Buildings: ${buildings}${underConstruction > 0 ? ` (+${underConstruction} building)` : ''}`,
    `Fac:${VEHICLE_FACTORY} Air:${AIRFIELD} Dock:${NAVAL_DOCK}`,
  );
}

function turrets({ byType }: Figures): HTMLElement {
  const { GUN_TURRET = 0, AA_TURRET = 0, TESLA_COIL = 0, SAM_TOWER = 0, ARTILLERY_TOWER = 0, BUNKER = 0 } = byType;
  const others = `AA:${AA_TURRET} Tesla:${TESLA_COIL} SAM:${SAM_TOWER} Art:${ARTILLERY_TOWER} Bunker:${BUNKER}`;
  return line(`🛡 Turrets: Gun:${GUN_TURRET} ${others}`);
}

function launchers({ byType, nukesReady, shadowsReady }: Figures): HTMLElement {
  const { MISSILE_LAUNCHER = 0, SHADOW_LAUNCHER = 0, MISSILE_SHIELD = 0 } = byType;
  return line(
    `🚀 Missiles: ${MISSILE_LAUNCHER}${nukesReady > 0 ? ` [${nukesReady} NUKE READY]` : ''}`,
    `Shadow: ${SHADOW_LAUNCHER}${shadowsReady > 0 ? ` [${shadowsReady} ready]` : ''}`,
    `Shields: ${MISSILE_SHIELD}`,
  );
}

function mood({ now, military, strategy }: Turn, plan: Directive | null): HTMLElement {
  const { aggression, threatLevel } = military;
  const { punishSide, punishUntil } = strategy;
  return line(
    ['🧠 Strategy: ', plan ? nameOf(plan, now) : marked('none', 'faint')],
    plan?.focusSide && `Focus: ${plan.focusSide}`,
    punishUntil > now && `PUNISH ${punishSide} ${Math.ceil(punishUntil - now)}s`,
    ['Aggression: ', marked(aggression.toFixed(2), aggression > 0.7 ? 'warn' : aggression < 0.3 && 'info')],
    ['Threat: ', marked(threatLevel, threatLevel >= 2 ? 'bad' : threatLevel >= 1 && 'warn')],
  );
}

function nameOf({ strategy, sideStrategy, expires }: Directive, now: number): string {
  return `${strategy}${sideStrategy ? ` + ${sideStrategy}` : ''} (${Math.floor(expires - now)}s left)`;
}

const TIERS = ['econ', 'prod', 'def', 'spec'] as const;

/** What the plan changes in the opponent's budgets, attacks and buildings. */
function wishes(plan: Directive): HTMLElement {
  const [econ, prod, def, spec] = TIERS.map((tier) => Number((plan.budgetMult[tier] || 1).toFixed(2)));
  const counts = Object.entries(plan.buildOverrides).map(([type, count]) => `${type.replaceAll('_', ' ')}:${count}`);
  return line(
    `Budgets: E×${econ} P×${prod} D×${def} S×${spec}`,
    plan.attackHold && 'HOLD ATTACKS',
    plan.forceNuke && 'FORCE NUKE',
    plan.aggressionOverride !== null && `aggr→${plan.aggressionOverride}`,
    counts.length > 0 && `Build: ${counts.join(', ')}`,
  );
}

function waves({ now, military }: Turn): HTMLElement {
  const { attackTimer, hasAttacked, lastWaveResult: last } = military;
  const lost = last && `${Math.floor(100 * last.lossRatio)}% lost ${Math.floor(now - last.time)}s ago`;
  return line(
    `⏱ Attack timer: ${Math.floor(attackTimer)}s${hasAttacked ? '' : ' (first wave pending)'}`,
    lost && `Last wave: ${lost}`,
  );
}

function rage(level: number): HTMLElement {
  const bar = el('meter', { props: { max: 100, high: 70, low: 30, optimum: 0, value: level } });
  return el('p', {}, '😤 Rage: ', bar, ` ${level}/100`);
}
