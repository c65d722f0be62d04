import { pending } from '../../match/world/pending';

/** Makes the sound graph and starts decoding the samples. */
export function initAudio(): void {
  pending('initAudio');
}

/** Wakes a suspended sound graph. */
export function resumeAudio(): void {
  pending('resumeAudio');
}

export function toggleMute(): void {
  pending('toggleMute');
}
