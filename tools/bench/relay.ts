import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type Figures, race, round, spreadOf } from './figures';
import type { ServerUse } from './relay-server';

const ROOMS = 100;
/** Several, so that the players aren't the bottleneck. */
const PLAYER_PROCESSES = 4;
const WARM_UP_MS = 5000;
/** The warm-up with slow guests. At first, the system's own buffers hide from the relay that these guests are slow. */
const LAG_MS = 30_000;

interface Traffic {
  delayP95Ms: number;
  /** The processor time that the server used, as a share of one core. */
  load: number;
  memoryGrowthMB: number;
}

/** How long frames take from host to guest in 100 full rooms, on the relay and on a server that only forwards. */
export async function benchRelay(seconds = 10): Promise<Figures> {
  const relay = await measure('relay', seconds, 0);
  const withSlowGuests = await measure('relay', seconds, 1);
  const forwarder = await measure('forwarder', seconds, 0);
  return {
    relayFrameDelay: race(relay.delayP95Ms, forwarder.delayP95Ms, 'a ws server that only forwards'),
    relayFrameDelaySlowGuestsMs: withSlowGuests.delayP95Ms,
    relayCoreShare: relay.load,
    forwarderCoreShare: forwarder.load,
    relayMemoryGrowthMB: relay.memoryGrowthMB,
  };
}

async function measure(kind: string, seconds: number, slowGuests: number): Promise<Traffic> {
  const server = start('relay-server', kind);
  const [port] = await once(server, 'message');
  const args = [port, kind, ROOMS / PLAYER_PROCESSES, slowGuests].map(String);
  const players = Array.from({ length: PLAYER_PROCESSES }, () => start('relay-players', ...args));
  try {
    await Promise.all(players.map((process) => once(process, 'message')));
    await pause(slowGuests > 0 ? LAG_MS : WARM_UP_MS);
    await Promise.all(players.map(ask));
    const before = (await ask(server)) as ServerUse;
    await pause(seconds * 1000);
    const after = (await ask(server)) as ServerUse;
    const delays = ((await Promise.all(players.map(ask))) as number[][]).flat();
    return {
      delayP95Ms: spreadOf(delays).p95,
      load: round((after.cpuMs - before.cpuMs) / (seconds * 1000)),
      memoryGrowthMB: round(after.memoryMB - before.memoryMB),
    };
  } finally {
    for (const process of [...players, server]) process.disconnect();
  }
}

function start(script: string, ...args: string[]): ChildProcess {
  return fork(join(import.meta.dirname, '../run.mjs'), [`bench/${script}`, ...args], { serialization: 'advanced' });
}

async function ask(process: ChildProcess): Promise<unknown> {
  process.send('?');
  const [answer] = await once(process, 'message');
  return answer;
}
