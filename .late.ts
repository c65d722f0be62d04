/*
 * Advances a skirmish with fixed settings by the given number of minutes, then measures how fast
 * its busiest spot draws. That spot is found once and then viewed at four zoom levels. Each level
 * yields a CPU profile, a screenshot and a line of frame timings.
 */
import { openGame } from './tools/setup/page';
import { writeFileSync } from 'node:fs';
const minutes = +(process.argv[2] ?? 10);
const out = process.argv[3] ?? '/tmp/late';
const { page, errors, close } = await openGame({ width: 1920, height: 1080 });
await page.evaluate(() => drovane.startSkirmish({ seed: 5, mapMode: 'continental', mapSize: 'large', seats: Array.from({ length: 8 }, () => 'normal' as const), localSide: 'player' } as never));
for (let i = 0; i < minutes; i++) await page.evaluate(() => drovane.advance(60));
await page.evaluate(() => { drovane.fog.noFog = true; });
const at = await page.evaluate(() => {
  // the most crowded place
  const c = new Map<string, number>();
  // Each 600 px square scores 1 per unit but 3 per attacking one, so a fight outweighs a somewhat
  // larger idle crowd.
  for (const e of drovane.field.entities) { if (e.isBuilding) continue; const k = `${Math.floor(e.x / 600)},${Math.floor(e.y / 600)}`; c.set(k, (c.get(k) ?? 0) + (e.state==='attacking'?3:1)); }
  const [k] = [...c].sort((a, b) => b[1] - a[1])[0];
  // Turns the key back into the square's middle: "2,1" gives x 1500, y 900.
  const [x, y] = k.split(',').map((v) => +v * 600 + 300);
  return { x, y, n: drovane.field.entities.length, units: drovane.field.entities.filter(e=>!e.isBuilding).length };
});
console.log(at);
const cdp = await page.context().newCDPSession(page);
await cdp.send('Profiler.enable');
for (const zoom of [1, 0.5, 0.25, 2]) {
  // Half the visible width is viewW / 2 / zoom: a 1920 px view at zoom 0.5 spans 3840 world px, so
  // camX lies 1920 left of the spot.
  await page.evaluate(({ x, y, zoom }) => { const v = drovane.view; v.camZoom = zoom; v.camX = Math.max(0,x - v.viewW / 2 / zoom); v.camY = Math.max(0,y - v.viewH / 2 / zoom); }, { ...at, zoom });
  await page.waitForTimeout(4000);
  await cdp.send('Profiler.start');
  const r = await page.evaluate(async () => {
    const r: number[] = [], t: number[] = []; const s = performance.now();
    for (let i = 0; i < 120; i++) { await new Promise(requestAnimationFrame); r.push(drovane.timings.render); t.push(drovane.timings.total); }
    // Of 120 samples, p = 0.95 takes index 114 in ascending order.
    const q = (a: number[], p: number) => +a.sort((x, y) => x - y)[Math.floor(a.length * p)].toFixed(2);
    return { render50: q(r, .5), render95: q(r, .95), total50: q(t, .5), total95: q(t, .95), fps: +(120000 / (performance.now() - s)).toFixed(1) };
  });
  const { profile } = await cdp.send('Profiler.stop');
  // The output folder must exist already, since writeFileSync doesn't create it.
  writeFileSync(`${out}/z${zoom}.cpuprofile`, JSON.stringify(profile));
  console.log(zoom, JSON.stringify(r));
  await page.screenshot({ path: `${out}/z${zoom}.png` });
}
console.log(errors);
await close();
process.exit(0);
