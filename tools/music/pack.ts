import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { runProgram } from './sampler';

/** Packs a wave file, or only its left channel, as an MP3 for the game. The same sound always becomes the same file. */
export async function pack(wave: string, packed: string, title: string, isMono = false): Promise<void> {
  mkdirSync(dirname(packed), { recursive: true });
  const exact = ['-fflags', '+bitexact', '-flags:a', '+bitexact', '-map_metadata', '-1'];
  const tags = ['-metadata', `title=${title}`, '-metadata', 'album=Drovane'];
  // The bitrate is variable, because music with few high tones needs little data.
  const coding = ['-c:a', 'libmp3lame', '-q:a', '5'];
  if (isMono) coding.push('-af', 'pan=mono|c0=c0');
  await runProgram('ffmpeg', ['-y', '-v', 'error', '-i', wave, ...exact, ...tags, ...coding, packed]);
}
