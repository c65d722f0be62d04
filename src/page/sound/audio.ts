/** The player's volumes, 0 to 1, and the graph in which every sound is made. */
export const audio = {
  masterVolume: 0.38,
  musicVolume: 0.15,
  audioMuted: false,
  /** Null before the first match, and on a machine that gives none: the game is silent then. */
  audioCtx: null as AudioContext | null,
  /** The last node before the output. */
  masterGain: null as GainNode | null,
  /** Where sounds enter. It holds back what would overdrive the output when many go off at once. */
  mix: null as AudioNode | null,
  /** Voices in flight. */
  activeSoundCount: 0,
};
