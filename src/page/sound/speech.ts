import { cosmeticRandom } from '../../match/world/random';
import { audio } from './audio';
import { startClip } from './engine';
import { evenOut } from './loudness';
import { quietMusic } from './music';

/* What the game says in words. `npm run voices` speaks it into files, so that a player's machine needs no voice. */

/** Each speaker's lines in `assets/sounds`: the headquarters', then those of the ten families that answer orders. */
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

/** Announcements are as loud as any sound at its full level; an answer stands back behind the guns. */
const LOUDNESS: { [name in SpeakerName]?: number } = { welcome: 1, missileIncoming: 1.4 };
const ANSWER_LOUDNESS = 0.45;

const spoken = new Map<SpeakerName, AudioBuffer[]>();

export async function loadSpeech(ctx: BaseAudioContext): Promise<void> {
  const speakers = Object.entries(SPEECH) as [SpeakerName, string[]][];
  await Promise.all(speakers.flatMap(([name, files]) => files.map((file) => loadLine(name, file, ctx))));
}

/** A line that can't be read is never said. */
async function loadLine(name: SpeakerName, file: string, ctx: BaseAudioContext): Promise<void> {
  try {
    const packed = await (await fetch(`assets/sounds/${file}`)).arrayBuffer();
    const line = await evenOut(await ctx.decodeAudioData(packed), LOUDNESS[name] ?? ANSWER_LOUDNESS);
    spoken.set(name, [...(spoken.get(name) ?? []), line]);
  } catch {}
}

// ---------------------------------------------------------------- speaking

const SPOKEN_LEVEL = 0.5;

/** Says any of the speaker's lines; false while none is read. */
export function say(name: SpeakerName, rate?: number): boolean {
  const lines = spoken.get(name);
  if (!lines) return false;
  const line = lines[Math.floor(cosmeticRandom() * lines.length)];
  startClip(line, SPOKEN_LEVEL, rate, audio.masterGain!, stopSpeaking);
  speaking++;
  turnBattle(quietDb(), QUIET_SECONDS);
  quietMusic(true);
  return true;
}

/** Speakers in flight: what else is heard stands back until the last has ended. */
let speaking = 0;

function stopSpeaking(): void {
  if (--speaking > 0) return;
  turnBattle(0, RETURN_SECONDS);
  quietMusic(false);
}

/** How far a single sound of the battle steps back, and how soon the battle does and returns. */
const QUIET_DB = -14;
const QUIET_SECONDS = 0.03;
const RETURN_SECONDS = 0.2;

/** Together, many sounds may drown no more of the words than one. */
function quietDb(): number {
  return QUIET_DB - 10 * Math.log10(Math.max(1, audio.activeSoundCount));
}

function turnBattle(db: number, seconds: number): void {
  const now = audio.audioCtx!.currentTime;
  const { gain } = audio.battle!;
  gain.cancelScheduledValues(now);
  gain.setTargetAtTime(db, now, seconds);
}
