import type { SpeakerName } from '../../src/page/sound/speech';
import type { RadioName } from './radios';

/** A speaker's voice and lines. No two lines say the same, and each fits orders to move and orders to attack. */
export interface Speaker {
  /** The synthesizer's voice that fits the speaker best. Recordings of these voices may be used freely. */
  voice: 'rms' | 'awb' | 'slt' | 'kal16';
  /** The mean pitch of the voice, and how far it rises and falls. */
  hz: number;
  liltHz: number;
  /** The time that a word takes, compared with a newsreader. */
  pace: number;
  /** The size of the speaker's body. Above 1, the voice sounds like that of a bigger person. */
  size: number;
  radio: RadioName;
  lines: readonly string[];
}

export const speakers: Readonly<Record<SpeakerName, Speaker>> = {
  infantry: {
    voice: 'rms',
    hz: 122,
    liltHz: 22,
    pace: 0.88,
    size: 0.94,
    radio: 'handset',
    lines: ['Somebody has to', 'Boots on it', 'Mud it is', 'Safety is off'],
  },
  tank: {
    voice: 'awb',
    hz: 112,
    liltHz: 18,
    pace: 0.95,
    size: 1.04,
    radio: 'intercom',
    lines: [
      'Tracks are rolling',
      'Engine says yes',
      'Coffee can wait',
      'Mind the paint',
      'Hatches closed',
      'Forty tons coming',
    ],
  },
  scud: {
    voice: 'rms',
    hz: 84,
    liltHz: 8,
    pace: 1.2,
    size: 1.08,
    radio: 'fieldTelephone',
    lines: ['Patience, then thunder', 'We bring bad news', 'The long arm moves', 'Check the map twice'],
  },
  spider: {
    voice: 'kal16',
    hz: 68,
    liltHz: 6,
    pace: 1.1,
    size: 1.12,
    radio: 'machine',
    lines: [
      'All legs agree',
      'The ground will notice',
      'Stepping over it',
      'Small things, move',
      'Somebody oil the knees',
    ],
  },
  naval: {
    voice: 'awb',
    hz: 128,
    liltHz: 26,
    pace: 1.05,
    size: 0.96,
    radio: 'bridge',
    lines: ['Helm answers', 'The anchor is up', 'Salt and steam', 'Charts say yes', 'All hands awake'],
  },
  zeus: {
    voice: 'rms',
    hz: 92,
    liltHz: 7,
    pace: 1.12,
    size: 1,
    radio: 'hull',
    lines: ['Silent as ever', 'Six doors, one key', 'Pressure is fine', 'Thunder from below'],
  },
  aegis: {
    voice: 'slt',
    hz: 172,
    liltHz: 20,
    pace: 0.95,
    size: 1,
    radio: 'operationsRoom',
    lines: [
      'Counting every contact',
      'Umbrella is open',
      'Tea is getting cold',
      'Plotted to the yard',
      'Keep behind us',
      'Calm voices only',
    ],
  },
  sentinel: {
    voice: 'slt',
    hz: 138,
    liltHz: 12,
    pace: 0.98,
    size: 1.12,
    radio: 'generator',
    lines: [
      'Watching the sky',
      'Sleep well, everyone',
      'Wheels first, then walls',
      'Interceptors are warm',
      'Nobody thanks the truck',
    ],
  },
  b120: {
    voice: 'rms',
    hz: 100,
    liltHz: 12,
    pace: 1,
    size: 1.04,
    radio: 'oxygenMask',
    lines: [
      'Long night, short visit',
      'They never look up',
      'Heavy and on time',
      'Course is drawn',
      'Black wing turning',
      'Quiet up here',
    ],
  },
  f44: {
    voice: 'slt',
    hz: 205,
    liltHz: 34,
    pace: 0.82,
    size: 0.95,
    radio: 'cockpit',
    lines: [
      'Already halfway there',
      'Burner is lit',
      'Sunlight behind me',
      'Gloves are on',
      'Sharp end first',
      'Fuel for one argument',
      'Room for one more',
    ],
  },
  welcome: {
    voice: 'slt',
    hz: 165,
    liltHz: 24,
    pace: 1.05,
    size: 1.03,
    radio: 'headquarters',
    lines: ['Welcome, commander. The oil will not wait.'],
  },
  missileIncoming: {
    voice: 'slt',
    hz: 178,
    liltHz: 16,
    pace: 0.92,
    size: 1.03,
    radio: 'headquarters',
    lines: ['Missile inbound. Take cover.'],
  },
};
