import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { BuildingType } from '../../src/match/world/buildings';
import type { Entity } from '../../src/match/world/entity';
import type { UnitType } from '../../src/match/world/units';
import { shareMeadow } from '../play/shared-page';

type Things = (UnitType | BuildingType)[];
type Deed = (one: Entity) => unknown;

const game = shareMeadow();

test('order buttons and their keys command all that is selected, and a second press turns a switch off', async () => {
  const faults = await game.page.evaluate(() => {
    const { advance, clock, command, draw, field, give, hand, selection, sides } = drovane;
    const { make, select } = meadow;
    const panel = document.getElementById('unit-actions')!;
    const found: string[] = [];
    const home = make('AIRFIELD');

    const refresh = () => {
      sides.slotOil.player = 1e6;
      clock.uiDirty = true;
      draw();
    };
    /** Tries a button by a click and, if it names a key, by this key. `judge` returns what went wrong. */
    const tryButton = (
      [label, types, prepare]: [label: string, types: Things, prepare?: Deed],
      judge: (made: Entity[], look: () => string, press: () => void) => string | false,
    ) => {
      for (const how of ['click', 'key']) {
        const made = types.map(make);
        advance(1 / 60);
        for (const one of made) prepare?.(one);
        hand.armed = null;
        select(made);
        refresh();
        const place = [...panel.querySelectorAll('.action-btn')].findIndex((one) => one.textContent!.startsWith(label));
        const button = () => panel.querySelectorAll<HTMLElement>('.action-btn')[place];
        const name = /\[(.+)\]/.exec(button()?.textContent ?? '')?.[1];
        const look = () => `${button().querySelector('.btn-label')!.textContent} ${button().matches('.btn-active')}`;
        const press = () => {
          const key = { Space: ' ', Del: 'Delete' }[name!] ?? name?.toLowerCase();
          if (how === 'click') button().click();
          else document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
          refresh();
        };
        const fault = place < 0 ? 'there is no such button' : (how === 'click' || name) && judge(made, look, press);
        if (fault) found.push(`${label} of ${types} by ${how}: ${fault}`);
        for (const one of made) one.dead = true;
      }
    };

    const go: Deed = ({ id }) => command({ action: 'MOVE', unitIds: [id], wx: 9, wy: 9 });
    const board: Deed = (host) =>
      (host.cargo ?? host.garrisoned)!.push(give(make('MEDIC'), { state: 'garrisoned' }).id);
    const halve: Deed = (one) => (one.hp /= 2);
    const sendJet = (base: Entity) => give(make('FIGHTER'), { homeBaseId: base.id });
    const parkJet: Deed = (base) => {
      const jet = give(sendJet(base), { state: 'docked', deckPhase: 'parked', deckSlot: 0 });
      selection.airPick.set(base.id, new Set([jet.id]));
    };
    const parkUnpicked: Deed = (base) => {
      parkJet(base);
      selection.airPick.clear();
    };
    const hasNoJetOut: Deed = ({ id }) => field.entities.every((e) => e.homeBaseId !== id || e.returningToBase);
    const isEmpty: Deed = ({ cargo, garrisoned }) => (cargo ?? garrisoned)!.length === 0;
    const setOperation: Deed = ({ deck }) => (deck!.airOp = { x: 9, y: 9 });

    const orders: [label: string, types: Things, isDone: Deed, prepare?: Deed][] = [
      ['STOP', ['TANK', 'MEDIC'], (e) => e.state === 'idle', go],
      ['HOLD', ['TANK', 'MEDIC'], (e) => e.order!.holdPos],
      ['KILL', ['MEDIC', 'SNIPER'], (e) => e.dead],
      ['DETONATE', ['ROBOT_DOG', 'ROBOT_DOG'], (e) => e.dead],
      ['UNLOAD', ['THUNDERHAWK', 'THUNDERHAWK'], isEmpty, board],
      ['DEPLOY', ['SCUD', 'SCUD'], (e) => e.deployPhase === 'deploying'],
      ['UNDEPLOY', ['MOBILE_RADAR', 'MOBILE_RADAR'], (e) => e.deployPhase === 'retracting', (e) => (e.deployed = true)],
      ['DIVE', ['SUBMARINE', 'SUBMARINE'], (e) => e.subDivePhase === 'diving'],
      ['SURFACE', ['SUBMARINE', 'SUBMARINE'], (e) => e.subDivePhase === 'surfacing', (e) => (e.subSurfaced = false)],
      ['RETURN TO BASE', ['FIGHTER', 'B2'], (e) => e.returningToBase, (e) => (e.homeBaseId = home.id)],
      ['LAND', ['FIGHTER', 'B2'], (e) => e.homeBaseId === home.id],
      ['CANCEL PATROL', ['AWACS'], (e) => !e.flight!.awacsStation, (e) => (e.flight!.awacsStation = { x: 9, y: 9 })],
      ['LAUNCH ALL', ['AIRCRAFT_CARRIER', 'AIRCRAFT_CARRIER'], (e) => e.deck!.launchQueue.length, parkJet],
      ['RECALL ALL', ['AIRCRAFT_CARRIER', 'AIRCRAFT_CARRIER'], hasNoJetOut, sendJet],
      ['RTB ALL', ['AIRFIELD'], hasNoJetOut, sendJet],
      ['ALL READY', ['AIRFIELD'], (e) => selection.airPick.get(e.id)!.size, parkUnpicked],
      ['CLEAR AIR OP', ['AIRFIELD'], (e) => !e.deck!.airOp, setOperation],
      ['CLEAR AIR OP', ['AIRFIELD', 'AIRFIELD'], (e) => !e.deck!.airOp, setOperation],
      ['CLEAR RALLY', ['BARRACKS', 'BARRACKS'], (e) => !e.rallyPoint, (e) => (e.rallyPoint = { x: 9, y: 9 })],
      ['EJECT', ['BUNKER'], isEmpty, board],
      ['EJECT', ['BUNKER', 'BUNKER'], isEmpty, board],
      ['UPGRADE', ['RADAR'], (e) => e.upgrading],
      ['UPGRADE', ['RADAR', 'RADAR'], (e) => e.upgrading],
    ];
    /** Orders that can’t be repeated at once, so that their button is disabled afterwards. */
    const ONCE = ['UNLOAD', 'DEPLOY', 'UNDEPLOY', 'DIVE', 'SURFACE', 'CANCEL PATROL', 'EJECT'];
    for (const [label, types, isDone, prepare] of orders) {
      tryButton([label, types, prepare], (made, _, press) => {
        if (made.every(isDone)) return 'the order is done before the press';
        press();
        if (!made.every(isDone)) return 'the order isn’t carried out by all';
        return ONCE.includes(label) && !panel.querySelector('.disabled') && 'the button isn’t disabled afterwards';
      });
    }

    const switches: [label: string, types: Things, prepare?: Deed][] = [
      ['PATROL', ['TANK', 'MEDIC']],
      ['ATTACK MOVE', ['TANK']],
      ['ATTACK GROUND', ['HIMARS', 'HIMARS']],
      ['MOAB STRIKE', ['B2', 'B2']],
      ['CARPET BOMB', ['STEALTH_BOMBER']],
      ['STRIKE AT', ['AIRCRAFT_CARRIER'], parkJet],
      ['PATROL ROUTE', ['AIRFIELD'], parkJet],
      ['AIR OP', ['AIRFIELD']],
      ['AIR OP', ['AIRFIELD', 'AIRFIELD']],
      ['FIRE MISSILE', ['MISSILE_LAUNCHER', 'MISSILE_LAUNCHER']],
      ['LAUNCH DRONE', ['SHADOW_LAUNCHER']],
      ['FIRE MISSILE', ['TACTICAL_LAUNCHER'], (e) => (e.ammo = 3)],
      ['AUTO TARGET', ['TACTICAL_LAUNCHER', 'TACTICAL_LAUNCHER'], (e) => (e.upgradeLevel = 2)],
      ['REPAIR', ['RADAR'], halve],
      ['REPAIR', ['BUNKER', 'BUNKER'], halve],
    ];
    for (const row of switches) {
      tryButton(row, (_, look, press) => {
        const looks = [look()];
        for (let i = 0; i < 2; i++) {
          press();
          looks.push(look());
        }
        return (looks[0] === looks[1] || looks[0] !== looks[2]) && looks.join(', ');
      });
    }
    return found;
  });
  assert.deepEqual(faults, []);
});

test('a button costs or returns the oil that it shows, and does nothing when there is too little', async () => {
  const faults = await game.page.evaluate(() => {
    const { advance, clock, draw, hand, sides, view } = drovane;
    const { make, select } = meadow;
    const panel = document.getElementById('unit-actions')!;
    const found: string[] = [];

    const priced = () => [
      ...document.querySelectorAll<HTMLElement>('.action-btn:not([data-capped="1"]):has(.btn-cost), .rsch-card'),
    ];
    const refresh = (oil: number) => {
      sides.slotOil.player = oil;
      clock.uiDirty = true;
      draw();
    };
    const trade = (button: HTMLElement, part: string, press: () => void) => {
      const before = sides.slotOil.player;
      press();
      const paid = Math.abs(before - sides.slotOil.player);
      const shown = /\d+/.exec(button.querySelector(part)!.textContent!)![0];
      if (paid !== Number(shown)) found.push(`${button.textContent}: costs or returns ${paid} oil`);
    };

    const shops: Things = [
      'BARRACKS',
      'VEHICLE_FACTORY',
      'AIRFIELD',
      'NAVAL_DOCK',
      'EXPERIMENTAL_FACTORY',
      'AIRCRAFT_CARRIER',
      'TACTICAL_LAUNCHER',
      'TECH_CENTER',
      'GUN_TURRET',
    ];
    for (const shop of shops) {
      const one = make(shop);
      advance(1 / 60);
      select([one]);
      refresh(1e6);
      for (const oil of [0, 1e6]) {
        refresh(oil);
        const dark = priced().filter((button) => button.matches('.disabled, .locked')).length;
        if (dark !== (oil > 0 ? 0 : priced().length)) found.push(`${shop}: ${dark} disabled buttons with ${oil} oil`);
        if (oil === 0) for (const button of priced()) button.click();
      }
      if (hand.armed || one.trainQueue.length > 0 || one.upgrading) found.push(`${shop}: a button works without oil`);
      for (const button of priced()) if (panel.contains(button)) trade(button, '.btn-cost', () => button.click());
      one.upgrading = false;
      refresh(0);
      const sell = panel.querySelector<HTMLElement>('.btn-sell');
      if (sell) trade(sell, '.btn-key', () => sell.click());
      one.dead = true;
    }

    select([]);
    refresh(1e6);
    const canvas = document.getElementById('game-canvas')!;
    const armed = () => hand.armed && 'type' in hand.armed && hand.armed.type;
    for (const button of document.querySelectorAll<HTMLElement>('#action-area .action-btn')) {
      const { type } = button.dataset;
      const key = /\[(.+)\]/.exec(button.textContent!)?.[1].toLowerCase();
      if (key) document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      if (key && armed() !== type) found.push(`the key ${key} picks ${armed()} instead of ${type}`);
      button.click();
      if (armed() !== type) found.push(`the button picks ${armed()} instead of ${type}`);
      // These three need a shore or oil.
      if (['OIL_DERRICK', 'OIL_PLATFORM', 'NAVAL_DOCK'].includes(type!)) continue;
      const neighbour = make('RADAR');
      Object.assign(view, { camX: neighbour.x - 600, camY: neighbour.y - 300, camZoom: 1 });
      trade(button, '.btn-cost', () => {
        for (const event of ['mousemove', 'mousedown', 'mouseup'])
          canvas.dispatchEvent(new MouseEvent(event, { clientX: 730, clientY: 336, buttons: 1, bubbles: true }));
      });
    }
    return found;
  });
  assert.deepEqual(faults, []);
});
