import { endGame } from '../../match/combat/ending';
import { MAX_SAMPLES } from '../../match/economy/census';
import { type SeatKey, SLOT_SIDES } from '../../match/world/match-setup';
import { setOil } from '../../match/world/oil';
import { getLocalSlot } from '../../match/world/seats';
import { clock, field, perSeat, sides } from '../../match/world/state';
import { type HistorySample, newSideStats, type SideStats } from '../../match/world/statistics';
import { teamKeyOf } from '../../match/world/teams';
import { isRecord } from '../../match/world/unchecked';
import { signed } from '../checks';
import { mpGameClockStop } from '../guest/clocks';
import { mpFxDrain } from '../guest/event-queue';
import { machine } from '../hooks';
import type { Received } from '../messages';

/** The host's match is decided: `winTeam` tells each guest whether its own team has won. */
export function onGameOver({ winTeam, gameStats, slotOil }: Received<'GAME_OVER'>): void {
  if (!clock.gameRunning || clock.gameOver) return;
  sides.gameStats = { ...readStats(gameStats), shared: sides.gameStats.shared };
  const oil = readFigures(sides.slotOil, slotOil);
  for (const side of SLOT_SIDES) setOil(side, oil[side]);
  showLastBlow();
  mpGameClockStop();
  endGame(winTeam === teamKeyOf(getLocalSlot()));
}

/** Shows all waiting effects at once: the picture now stands still, and the deciding hit is among them. */
function showLastBlow(): void {
  mpFxDrain(machine.now(), true);
  for (const entity of field.entities) if (!entity.dead) entity.hp = entity.guest?.mpWireHp ?? entity.hp;
}

const NO_SAMPLE: HistorySample = {
  t: 0,
  units: 0,
  buildings: 0,
  oil: 0,
  kills: 0,
  losses: 0,
  earned: 0,
  value: 0,
  income: 0,
};

function readStats(sent: unknown): Record<SeatKey, SideStats> {
  const from = isRecord(sent) ? sent : {};
  return perSeat((side) => readSideStats(from[side]));
}

function readSideStats(sent: unknown): SideStats {
  const { history: _, ...counters } = newSideStats();
  const history = isRecord(sent) && Array.isArray(sent.history) ? sent.history.slice(-MAX_SAMPLES) : [];
  return {
    ...readFigures(counters, sent),
    history: history.filter(isRecord).map((sample) => readFigures(NO_SAMPLE, sample)),
  };
}

/** The numbers of a record that was sent: only the members of `known`, and 0 for anything that isn't a number. */
function readFigures<Figures extends object>(known: Figures, sent: unknown): Figures {
  const from = isRecord(sent) ? sent : {};
  return Object.fromEntries(Object.keys(known).map((name) => [name, signed(from[name])])) as Figures;
}
