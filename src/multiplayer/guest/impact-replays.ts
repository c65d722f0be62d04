import { deathrayBlastFx } from '../../match/combat/beams';
import { dreadCiwsKillFx } from '../../match/combat/point-defence';
import { spawnEffect } from '../../match/effects/pool';
import { burstBomb } from '../../match/strikes/bomb-bursts';
import { chaffReleaseFx, flareReleaseFx } from '../../match/strikes/decoys';
import { showImpact } from '../../match/strikes/impact-show';
import { interceptAirHitFx, interceptKillFx } from '../../match/strikes/interceptor-flight';
import { samFizzleFx } from '../../match/strikes/seeker';
import { shadowDroneBlastFx } from '../../match/strikes/shadow-launcher';
import { burstShell, burstTankShell } from '../../match/strikes/shell-bursts';
import { splitterSplitFx } from '../../match/strikes/splitter';
import { subTorpedoImpactFx, torpedoSinkFx } from '../../match/strikes/torpedo';
import type { ImpactEvent, ImpactKind } from '../../match/world/records/guest-records';
import { flag, keyOf, number, oneOf, optional, shape } from '../checks';

/** Shows an impact as the host saw it. The damage comes with the records of the entities. */
export function mpReplayImpact(impact: ImpactEvent): void {
  REPLAYS[impact.t](impact);
}

type Replay = (impact: ImpactEvent) => void;

const REPLAYS: Readonly<Record<ImpactKind, Replay>> = {
  missile: burstMissile,
  split: ({ x, y, a = 0 }) => splitterSplitFx(x, y, a),
  torp: at(subTorpedoImpactFx),
  intercept: at(interceptKillFx),
  interceptAir: at(interceptAirHitFx),
  ciws: at(dreadCiwsKillFx),
  bomb: ({ x, y }) => burstBomb(x, y, false),
  moab: ({ x, y }) => burstBomb(x, y, true),
  shell: ({ x, y, tnk, hvy = false, gren = false }) => (tnk ? burstTankShell(x, y, hvy) : burstShell(x, y, gren)),
  shadow: at(shadowDroneBlastFx),
  dray: at(deathrayBlastFx),
  flare: ({ x, y, a = 0 }) => flareReleaseFx(x, y, a),
  chaff: ({ x, y, a = 0 }) => chaffReleaseFx(x, y, a),
  puff: at(samFizzleFx),
  bubl: at(torpedoSinkFx),
  isd: ({ x, y }) => spawnEffect('smoke', x, y),
};

function at(show: (x: number, y: number) => void): Replay {
  return ({ x, y }) => show(x, y);
}

function burstMissile({ x, y, silo, upg, nuke, rkt, fx = 1 }: ImpactEvent): void {
  const strategic = nuke ? 'nuclear' : upg ? 'upgraded' : 'plain';
  showImpact(silo ? strategic : rkt ? 'rocket' : 'ordinary', x, y, fx);
}

export const isImpact = shape<Omit<ImpactEvent, 'hit'>>({
  t: keyOf(REPLAYS),
  x: number,
  y: number,
  silo: optional(flag),
  upg: optional(flag),
  nuke: optional(flag),
  rkt: optional(flag),
  scud: optional(flag),
  fx: optional(number),
  tnk: optional(oneOf(true)),
  hvy: optional(flag),
  gren: optional(flag),
  a: optional(number),
});
