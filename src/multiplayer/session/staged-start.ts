import { FOG_VISIBLE } from '../../match/world/match-setup';
import { getHumanSlots } from '../../match/world/seats';
import { fog, match } from '../../match/world/state';

/** With nobody playing there is nothing to hide: the whole map is visible. The match start has put the fog back. */
export function aiOnlyFogOff(): void {
  if (match.sandboxMode || getHumanSlots().length > 0) return;
  fog.noFog = true;
  fog.fogMap?.fill(FOG_VISIBLE);
  fog.fogDirty = true;
  fog.mmFogDirty = true;
  fog.fogFullRepaint = true;
}
