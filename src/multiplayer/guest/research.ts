import { type SeatKey, SLOT_SIDES } from '../../match/world/match-setup';
import { applyTargetingOptics, applyWallMaterial, type ResearchKey, TECH_RESEARCH } from '../../match/world/research';
import { fog, match, sides } from '../../match/world/state';
import { isRecord } from '../../match/world/unchecked';
import { amount } from '../checks';
import { following } from '../net';
import { mpAnnounceResearch } from './announcements';

/** Takes over the sides' research from a snapshot, with its effects on this guest's world. */
export function takeResearch(sent: unknown): void {
  if (!isRecord(sent)) return;
  const own = match.localSide === 'neutral' ? null : sides.techResearch[match.localSide];
  const before = own && { ...own };
  for (const side of SLOT_SIDES) if (isRecord(sent[side])) takeLevels(side, sent[side]);
  fog.radarCacheDirty = true;
  // The first levels that arrive aren't announced: after a reload of the page, they are no news.
  if (before && following.mpResearchKnown) mpAnnounceResearch(before, own);
  following.mpResearchKnown = true;
}

function takeLevels(side: SeatKey, sent: Readonly<Record<string, unknown>>): void {
  const known: Record<ResearchKey, number | boolean> = sides.techResearch[side];
  for (const key of Object.keys(known) as ResearchKey[]) {
    const isFlag = typeof known[key] === 'boolean';
    known[key] = isFlag ? sent[key] === true : Math.min(TECH_RESEARCH[key].maxLevel, amount(sent[key]));
  }
  applyWallMaterial(side, false);
  applyTargetingOptics(side);
}
