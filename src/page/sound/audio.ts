/** The player's volumes, 0 to 1, and the graph in which every sound is made. */
export const audio = {
  masterVolume: 0.38,
  musicVolume: 0.15,
  audioMuted: false,
  /** Null before the first match, and on a machine that gives none: the game is silent then. */
  audioCtx: null as AudioContext | null,
  /** Where every sound ends. Behind it only a limiter guards the output. */
  masterGain: null as GainNode | null,
  /** Where the sounds of the battle go on their way there: it steps back while somebody speaks. */
  battle: null as BiquadFilterNode | null,
  /** Voices in flight. */
  activeSoundCount: 0,
};
