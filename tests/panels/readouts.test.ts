import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Building, Entity, Unit } from '../../src/match/world/entity';
import type { UnitType } from '../../src/match/world/units';
import { shareMeadow } from '../play/shared-page';

const game = shareMeadow();

test('the panels show the true figures, and update them when the match changes', async () => {
  const wrong = await game.page.evaluate(async () => {
    const { advance, clock, draw, field, give, hand, selection, sides } = drovane;
    const { make, select } = meadow;

    const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
    const textOf = (selector: string) => all(selector)[0]?.textContent ?? '';
    const figureIn = (selector: string) => Number(/\d+/.exec(textOf(selector)) ?? 0);
    const widthOf = (selector: string) => Math.round(Number.parseFloat(all(selector)[0]?.style.width ?? '0'));
    const percent = (part = 0, whole = 1) => Math.round((100 * part) / whole);
    const own = () => field.entities.filter(({ dead, side }) => !dead && side === 'player');
    const selected = () => own().filter(({ id }) => selection.selectedIds.has(id));
    const sumOf = (figure: (one: Entity) => number) => selected().reduce((sum, one) => sum + figure(one), 0);
    const jets = () => own().filter((one): one is Unit => selection.selectedIds.has(one.homeBaseId!));
    /** The oil earned per minute, and the tab that is open in the Tech Center. */
    let earned = 0;
    let tab = '';

    const readouts: [what: string, shown: () => unknown, held: () => unknown][] = [
      ['oil', () => figureIn('#h-oil'), () => Math.floor(sides.slotOil.player)],
      ['income', () => figureIn('#h-oil-rate'), () => Math.round(earned)],
      ['power', () => textOf('#h-power'), () => `${sides.powerUsed}/${sides.powerMax}`],
      [
        'used power',
        () => widthOf('#h-power-bar'),
        () => sides.powerMax && Math.min(100, percent(sides.powerUsed, sides.powerMax)),
      ],
      ['lack of power', () => all('.hud-power-bad').length, () => Number(sides.powerUsed > sides.powerMax)],
      ['minutes', () => figureIn('#h-time'), () => Math.floor(clock.gameTime / 60)],
      ['alarm', () => all('#h-alert:not([hidden])').length, () => Number(clock.alertTimer > 0)],
      [
        'building to place',
        () => all('#action-area .btn-active').map(({ dataset }) => dataset.type),
        () => (hand.armed?.kind === 'building' ? hand.armed.type : ''),
      ],
      ['cursor', () => all('#game-canvas')[0].style.cursor, () => (hand.armed ? 'crosshair' : 'default')],

      [
        'hit points, or the number of selected units',
        () => figureIn('#sel-stats'),
        () => (selected().length === 1 ? Math.ceil(selected()[0].hp) : selected().length),
      ],
      [
        'health',
        () => widthOf('#sel-hp-bar'),
        () =>
          percent(
            sumOf((e) => e.hp / e.maxHp),
            selected().length,
          ) || 100,
      ],
      [
        'numbers of each type',
        () => all('.sel-chip').map((chip) => Number.parseInt(chip.textContent, 10)),
        () => {
          const types = selected().map(({ type }) => type);
          const numbers = [...new Set(types)].map((type) => types.filter((one) => one === type).length);
          return types.length > 1 ? numbers : '';
        },
      ],
      [
        'units in production',
        () => all('.queue-slot').length + figureIn('.queue-rest'),
        () => sumOf(({ trainQueue }) => trainQueue.length),
      ],
      [
        'ordered research',
        () => all('.rsch-running, .rsch-queue div').length,
        () => sumOf(({ researchKey, researchQueue }) => Number(researchKey !== null) + researchQueue.length),
      ],
      [
        'seconds of research',
        () => figureIn('.rsch-state span + span'),
        () => figureIn('.rsch-card.busy .rsch-time') - sumOf(({ researchTimer }) => Math.floor(researchTimer)),
      ],
      ['open tab', () => all('.rsch-tab.on').map(({ dataset }) => dataset.category), () => tab],
      ['aircraft', () => figureIn('.air-panel .prod-right .nameplate'), () => jets().length],
      [
        'aircraft in the air',
        () => figureIn('.prod-header .air-up'),
        () => jets().filter(({ state }) => state !== 'docked').length,
      ],
      ['fuel', () => widthOf('.air-fuel'), () => percent(jets()[0]?.flight?.fuel, jets()[0]?.def.fuel)],
      ['ammunition', () => widthOf('.air-ammo'), () => percent(jets()[0]?.ammo, jets()[0]?.def.maxAmmo)],
      [
        'standings',
        () => all('.sb-me td:nth-child(3), .sb-me td:nth-child(4)').map((cell) => cell.textContent),
        () => [false, true].map((isBuilding) => own().filter((one) => one.isBuilding === isBuilding).length),
      ],
    ];

    const play = (seconds: number) => {
      clock.timeScale = 1;
      advance(seconds);
      clock.timeScale = 0;
    };
    const muster = (...types: UnitType[]) => {
      const made = types.map((type) => make(type));
      select(made);
      return made;
    };
    let troops: Unit[] = [];
    let building: Building;
    const moments: [when: string, happen: () => void][] = [
      [
        'the derricks have begun to pump',
        () => {
          for (const upgradeLevel of [1, 2]) give(make('OIL_DERRICK'), { upgradeLevel });
          const before = sides.slotOil.player;
          play(2);
          earned = 30 * (sides.slotOil.player - before);
          // As if the next frame came two seconds later.
          clock.frameTick60 = 120;
          draw();
        },
      ],
      ['an army is selected', () => (troops = muster('TANK', 'TANK', 'TANK', 'MEDIC'))],
      [
        'the army has losses',
        () => {
          troops[0].dead = true;
          troops[1].hp /= 2;
        },
      ],
      ['another army is selected', () => muster('TANK', 'MEDIC', 'MEDIC')],
      [
        'a single tank is selected, and the base is attacked',
        () => {
          select([troops[1]]);
          clock.alertTimer = 1;
        },
      ],
      ['this tank is hit', () => (troops[1].hp -= 20)],
      [
        'a Barracks has seven soldiers to train',
        () => {
          building = make('BARRACKS');
          building.trainQueue.push(...Array(7).fill('MEDIC'));
          select([building]);
        },
      ],
      [
        'the first soldier is ready',
        () => {
          building.trainTimer = 99;
          play(1 / 30);
        },
      ],
      [
        'a Tech Center has two research orders',
        () => {
          tab = 'armor';
          building = give(make('TECH_CENTER'), { researchKey: 'buildingArmor', researchQueue: ['samRange'] });
          select([building]);
        },
      ],
      ['the research has gone on for a while', () => (building.researchTimer = 7)],
      [
        'the first research is done while the player looks at another tab',
        () => {
          tab = 'economy';
          all('.rsch-tab')
            .find(({ dataset }) => dataset.category === tab)!
            .click();
          building.researchTimer = 999;
          play(1 / 30);
        },
      ],
      [
        'an Airfield has two jets',
        () => {
          tab = '';
          building = make('AIRFIELD');
          troops = muster('FIGHTER', 'FIGHTER');
          for (const [deckSlot, jet] of troops.entries())
            give(jet, { state: 'docked', deckPhase: 'parked', homeBaseId: building.id, deckSlot });
          select([building]);
        },
      ],
      [
        'one of the jets has flown far, and power is short',
        () => {
          give(troops[0], { state: 'idle', deckPhase: null, fuel: troops[0].def.fuel! / 3, ammo: 1 });
          for (const one of own()) one.dead ||= one.type === 'NUCLEAR_PLANT';
          play(1 / 30);
        },
      ],
      [
        'the player is about to place a building',
        () => {
          hand.armed = { kind: 'building', type: 'RADAR' };
          select([]);
        },
      ],
    ];

    const found: string[] = [];
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
    for (const [when, happen] of moments) {
      if (found.length > 0) break;
      happen();
      const late = () => readouts.filter(([, shown, held]) => String(shown()) !== String(held()));
      for (let frame = 0; late().length > 0 && frame < 200; frame++) await new Promise(requestAnimationFrame);
      found.push(...late().map(([what, shown, held]) => `${what}, when ${when}: ${shown()} instead of ${held()}`));
    }
    document.body.dispatchEvent(new KeyboardEvent('keyup', { key: 'Tab', bubbles: true }));
    return found;
  });
  assert.deepEqual(wrong, []);
});
