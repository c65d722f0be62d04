/** The player's volumes, 0 to 1, and the audio graph, which plays all sounds except the music. */
export const audio = {
  masterVolume: 0.38,
  musicVolume: 0.15,
  audioMuted: false,
  /** Null before the first match, and on a machine without sound: the game is silent then. */
  audioCtx: null as AudioContext | null,
  /** All sounds of the graph pass through this node, which applies the master volume and the mute. */
  masterGain: null as GainNode | null,
  /** The sounds of the battle pass through this filter first: it makes them quieter while somebody speaks. */
  battle: null as BiquadFilterNode | null,
  /** How many sounds are playing. */
  activeSoundCount: 0,
};
