import { pending } from '../../match/world/pending';

/** The player's volumes, 0 to 1, and the node in which every sound ends once the graph stands. */
export const audio = {
  masterVolume: 0.38,
  musicVolume: 0.15,
  audioMuted: false,
  masterGain: null as GainNode | null,
};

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
