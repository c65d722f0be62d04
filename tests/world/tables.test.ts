/*
 * Guards the tables of units, buildings, research and computer opponents against changes that
 * break other code without an error. It compares lengths, positions and classes with fixed
 * expectations, and needs no match state. A failure may come from a harmless edit of a figure, but
 * it means that code relying on the figure needs a look too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../../src/match/world/buildings';
import { AI_PERSONALITIES } from '../../src/match/world/personalities';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { FOOT_SOLDIERS } from '../../src/match/world/type-sets';
import { UDEF, type UnitDef, type UnitType } from '../../src/match/world/units';

const unitTypes = Object.keys(UDEF) as UnitType[];

test('every entity type keeps its number in network messages', () => {
  // A type's code is its position in this list, units first. The 52 units take 0 to 51 and the 23
  // buildings 52 to 74, so one more unit shifts all buildings.
  const codes = [...unitTypes, ...Object.keys(BDEF)];
  assert.deepEqual(
    [codes.length, codes.indexOf('B2'), codes.indexOf('COMMAND_CENTER'), codes.indexOf('TECH_CENTER')],
    [75, 51, 52, 74],
    'A new type changes the codes of others: raise MP_WIRE_VERSION, then count anew here.',
  );
});

test('every level has its price and its values', () => {
  for (const [type, { upgradeCosts, ...row }] of Object.entries(UPGRADE_DATA)) {
    // Level 1 comes with the building itself, so there is one price fewer than levels: three
    // levels have two prices but three values in each list.
    assert.equal(upgradeCosts.length, row.maxLevel - 1, type);
    for (const [name, list] of Object.entries(row)) {
      if (!Array.isArray(list)) continue;
      assert.equal(list.length, row.maxLevel, `${type} ${name}`);
      // The cast to 'range' merely satisfies the type checker; the name may be another one, and
      // figures missing from `BDEF` are skipped.
      const base = BDEF[type as BuildingType][name as 'range'];
      if (base !== undefined) assert.equal(list[0], base, `${type} begins with its own ${name}`);
    }
  }
  // Research starts at level 0, so here the first level has a price too.
  for (const [key, { costs, maxLevel }] of Object.entries(TECH_RESEARCH)) assert.equal(costs.length, maxLevel, key);
});

// Computer opponents, steering and the interface recognise classes of units by figures such as range and speed. Tuning
// may change a figure, but must not move a unit into or out of one of these classes.
test('each class of units, such as siege weapons, can be recognised by the units’ figures', () => {
  const onFoot = (type: UnitType) => FOOT_SOLDIERS.has(type);
  // Each entry holds a name, the test by figures and the exact members. Classes may overlap:
  // `MEGA_TANK` is both a giant and breakthrough armour.
  const classes: [string, (type: UnitType, def: UnitDef) => boolean, UnitType[]][] = [
    [
      'siege weapons by their reach',
      (type, { moveType, range }) => moveType === 'land' && !onFoot(type) && range >= 8,
      ['ARTILLERY', 'SCUD', 'HIMARS', 'SPIDER_ARTILLERY'],
    ],
    [
      'raiders by their speed',
      (_, { moveType, speed, attack }) => moveType === 'land' && speed >= 50 && attack > 0,
      ['INFANTRY', 'RANGER', 'ENGINEER', 'GRENADIER', 'ROBOT_DOG', 'APC', 'SCOUT'],
    ],
    [
      'giants by their slowness',
      (_, { moveType, speed }) => moveType !== 'air' && speed < 20,
      ['SPIDER_ARTILLERY', 'MEGA_TANK'],
    ],
    [
      'breakthrough armour by its hit points',
      (type, { moveType, range, hp }) => moveType === 'land' && !onFoot(type) && range < 8 && hp >= 900,
      ['HEAVY_TANK', 'MEGA_TANK'],
    ],
    [
      'what turns on the spot',
      (_, { turnRate }) => turnRate >= 10,
      [...FOOT_SOLDIERS].filter((type): type is UnitType => type !== 'BASTION'),
    ],
  ];
  for (const [name, belongs, expected] of classes) {
    const found = unitTypes.filter((type) => belongs(type, UDEF[type]));
    // Both lists are sorted because order doesn't matter, but a stray member fails just as a
    // missing one does.
    assert.deepEqual(found.sort(), [...expected].sort(), name);
  }
  const prices = unitTypes.filter((type) => UDEF[type].trainTime > 0).map((type) => UDEF[type].cost);
  // Index 23 is the 24th lowest price among units that can be trained. A new cheap unit shifts it.
  // The comparison function is needed, as a plain sort would put 1000 before 700.
  assert.equal(prices.sort((a, b) => a - b)[23], 700, 'the price that separates cheap units from expensive ones');
});

test('every type of computer opponent has an opening strategy', () => {
  for (const [key, { analystBan }] of Object.entries(AI_PERSONALITIES)) {
    // An opponent without a ban list keeps all three openings, because the optional call then
    // yields undefined.
    const openings = (['economy_boom', 'defensive_turtle', 'early_aggression'] as const).filter(
      (strategy) => !analystBan?.includes(strategy),
    );
    assert.notEqual(openings.length, 0, key);
  }
});
