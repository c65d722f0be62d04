import { pending } from '../../match/world/pending';

/** A missile's launch; `scale` multiplies the whole sound. */
export function playMissileLaunch(wx: number, wy: number, scale?: number): void {
  pending('playMissileLaunch');
}

/** A SAM missile leaving its cell; without a point it plays at full level. */
export function playSAMLaunch(wx?: number, wy?: number): void {
  pending('playSAMLaunch');
}

export function playNavalMissileLaunch(wx: number, wy: number): void {
  pending('playNavalMissileLaunch');
}

/** The Spider Artillery's pair of missiles, once for the pair. */
export function playSpiderMissileSound(wx: number, wy: number): void {
  pending('playSpiderMissileSound');
}

/** Records a launch for the guests of a match. */
export function _sndRecordLaunch(tag: string, wx: number, wy: number): void {
  pending('_sndRecordLaunch');
}
