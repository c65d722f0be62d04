import { cosmeticRandom } from '../../match/world/random';
import { audio } from './audio';
import { startClip } from './engine';
import { evenOut } from './loudness';
import { quietMusic } from './music';

/*
 * The spoken lines of the game. `npm run voices` makes them as sound files, so that a player's machine needs no speech
 * software.
 */

/**
 * Each speaker's files in `assets/sounds`: first the headquarters (`welcome` and `missileIncoming`), then the ten
 * families of units that answer orders.
 */
export const SPEECH = {
  welcome: ['welcome_commander.mp3'],
  missileIncoming: ['alerts/missile_incoming.mp3'],
  infantry: answers('Infantry_command', 4),
  tank: answers('Tank_command', 6),
  scud: answers('scud_command', 4),
  spider: answers('spider_command', 5),
  naval: answers('naval_command', 5),
  zeus: answers('zeus_command', 4),
  aegis: answers('aegis_command', 6),
  sentinel: answers('sentinel_command', 5),
  b120: answers('b120_command', 6),
  f44: answers('f44_command', 7),
};

export type SpeakerName = keyof typeof SPEECH;

function answers(folder: string, count: number): string[] {
  return Array.from({ length: count }, (_, i) => `${folder}/command${i + 1}.mp3`);
}

/**
 * Speakers that are louder than the others, and by which factor: the missile warning has to be heard above everything
 * else.
 */
const LOUDNESS: { [name in SpeakerName]?: number } = { missileIncoming: 1.4 };

const spoken = new Map<SpeakerName, AudioBuffer[]>();

export async function loadSpeech(ctx: BaseAudioContext): Promise<void> {
  const speakers = Object.entries(SPEECH) as [SpeakerName, string[]][];
  await Promise.all(speakers.flatMap(([name, files]) => files.map((file) => loadLine(name, file, ctx))));
}

/** A file that can't be loaded is left out. */
async function loadLine(name: SpeakerName, file: string, ctx: BaseAudioContext): Promise<void> {
  try {
    const packed = await (await fetch(`assets/sounds/${file}`)).arrayBuffer();
    const line = await evenOut(await ctx.decodeAudioData(packed), LOUDNESS[name]);
    spoken.set(name, [...(spoken.get(name) ?? []), line]);
  } catch {}
}

// ---------------------------------------------------------------- speaking

const SPOKEN_LEVEL = 0.5;

/** Plays a random line of the speaker; returns false if none is loaded yet. */
export function say(name: SpeakerName, rate?: number): boolean {
  const lines = spoken.get(name);
  if (!lines) return false;
  const line = lines[Math.floor(cosmeticRandom() * lines.length)];
  startClip(line, SPOKEN_LEVEL, rate, audio.masterGain!, stopSpeaking);
  speaking++;
  turnBattle(QUIET_DB, QUIET_SECONDS);
  quietMusic(true);
  return true;
}

/** How many lines are being spoken. The battle and the music are quieter until the last line has ended. */
let speaking = 0;

function stopSpeaking(): void {
  if (--speaking > 0) return;
  turnBattle(0, RETURN_SECONDS);
  quietMusic(false);
}

/**
 * How the battle's level changes while somebody speaks, in dB, and how fast it falls and comes back, in seconds. The
 * change is small, since a player who gives an order each second hears the quieter battle all the time.
 */
const QUIET_DB = -6;
const QUIET_SECONDS = 0.03;
const RETURN_SECONDS = 0.2;

function turnBattle(db: number, seconds: number): void {
  const now = audio.audioCtx!.currentTime;
  const { gain } = audio.battle!;
  gain.cancelScheduledValues(now);
  gain.setTargetAtTime(db, now, seconds);
}
