import { pending } from '../../../world/pending';
import type { AITick } from '../../../world/records/opponents';

/** Aims a ready warhead at the richest known enemy cluster just before a large wave leaves. */
export function strikeAhead(t: AITick): void {
  pending('strikeAhead');
}
