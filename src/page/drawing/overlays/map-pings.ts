/*
 * Draws the pings in view as spreading rings, a blinking dot, a diamond and a label. All of them
 * derive from the ping's age, so nothing is stored here, and fade out together as it nears its
 * maximum.
 */
import { isInView } from '../../../match/world/camera';
import { view } from '../../../match/world/state';
import { type MapPing, pings } from '../../input/minimap';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { writeOnMap } from './screen-size';

const YELLOW = 'rgb(255,255,50)';

/** The places that players have marked, the same size at every zoom. */
export function drawMapPings(): void {
  const { minimapPings } = pings;
  if (minimapPings.length === 0) return;
  const { ctx } = surface;
  const k = 1 / view.camZoom;
  const margin = 50 * k;
  for (const ping of minimapPings) {
    if (isInView(ping.wx, ping.wy, margin)) drawPing(ctx, ping, ping.wx - view.camX, ping.wy - view.camY, k);
  }
  ctx.globalAlpha = 1;
}

function drawPing(ctx: Surface2D, ping: MapPing, x: number, y: number, k: number): void {
  const fade = Math.max(0, 1 - ping.age / ping.maxAge);
  ctx.strokeStyle = YELLOW;
  ctx.fillStyle = YELLOW;
  ctx.lineWidth = 2 * k;
  for (let i = 0; i < 3; i++) {
    const age = ping.age - 0.3 * i;
    // Rings start 0.3 apart. At age 0.5 the first has a radius of 25 and the second of 16, while
    // the third hasn't started. Later rings would be younger still, so the loop can end.
    if (age < 0) break;
    ctx.globalAlpha = Math.max(0, fade - 0.25 * i) * 0.4;
    ctx.beginPath();
    ctx.arc(x, y, (10 + 30 * age) * k, 0, Math.PI * 2);
    ctx.stroke();
  }
  // The sine makes the dot blink between 40% and 100% of its faded strength.
  ctx.globalAlpha = fade * (0.7 + 0.3 * Math.sin(8 * ping.age)) * 0.6;
  ctx.beginPath();
  ctx.arc(x, y, 6 * k, 0, Math.PI * 2);
  ctx.fill();
  ctx.globalAlpha = fade * 0.9;
  ctx.beginPath();
  ctx.moveTo(x, y - 12 * k);
  ctx.lineTo(x + 12 * k, y);
  ctx.lineTo(x, y + 12 * k);
  ctx.lineTo(x - 12 * k, y);
  ctx.closePath();
  ctx.stroke();
  // The label goes before the rest: with a `maxAge` of 5, at age 3.5.
  if (fade <= 0.3) return;
  ctx.globalAlpha = fade * 0.8;
  writeOnMap(ctx, 'PING', x, y - 16 * k, YELLOW);
}
