import { INFO } from '../../match/world/tones';
import { keyLabel } from '../input/key-bindings';
import { saveSettings } from '../menus/settings';
import { showNotification } from '../ui/toasts';
import { audio } from './audio';
import { applyMusicVolume } from './music';

export function toggleMute(): void {
  audio.audioMuted = !audio.audioMuted;
  if (audio.masterGain) audio.masterGain.gain.value = audio.audioMuted ? 0 : audio.masterVolume;
  applyMusicVolume();
  saveSettings();
  showNotification(`Sound: ${audio.audioMuted ? 'OFF' : 'ON'} [${keyLabel('mute')}]`, INFO);
}
