/*
 * Builds the contents of the Spawn, Strike and World tabs from the present state of `toolbox`,
 * `owner`, `hand` and `fog`. Buttons for settings write to `toolbox`, and buttons for tools arm
 * something; nothing is placed or struck until the map is clicked, when the tools read those
 * settings. The functions return plain lists of elements, which the panel puts in place of the old
 * ones.
 */
import {
  isBuildingType,
  SB_CATS,
  SB_VET_NAMES,
  type SpawnCategory,
  type SpawnType,
  sbMaxLevel,
  sbTypes,
} from '../../match/sandbox/tools/catalogue';
import { sbClearEffects, sbClearMap, sbReveal, sbSetFog } from '../../match/sandbox/world';
import { BDEF } from '../../match/world/buildings';
import { getSlot } from '../../match/world/seats';
import { fog } from '../../match/world/state';
import { UDEF } from '../../match/world/units';
import { hand } from '../input/armed';
import { showGameConfirm } from '../ui/confirm';
import { el } from '../ui/element';
import { caption, choice, choices, colourOf, hint, keys, swatches } from './controls';
import { loadScene, saveScene } from './scenes';
import { owner, toolbox } from './toolbox';
import { HAND_TOOLS, isTakenUp, keyHint, STRIKE_TOOLS, type Tool, takeUp, takeUpType } from './tools';

// ---------------------------------------------------------------- Spawn

const STAMPS = [1, 5, 10];
/**
 * The number of level buttons, and the limit that applies while no building is in hand.
 */
const HIGHEST_LEVEL = 4;

export function spawnTab(): HTMLElement[] {
  const { category } = toolbox;
  // Null unless a type is armed for placing, so no type is highlighted once the player takes up
  // another tool, even though `toolbox.lastType` still remembers it.
  const inHand = hand.armed?.kind === 'spawn' ? hand.armed.entityType : null;
  // Only one of the level and veterancy rows is shown, but both settings stay in `toolbox` when
  // the category changes. A veterancy is stored as its index in `SB_VET_NAMES`, so the first name
  // is 0, whereas levels count from 1.
  return [
    ownerLine(),
    swatches(),
    choices(...(Object.keys(SB_CATS) as SpawnCategory[]).map((key) => set('category', key, SB_CATS[key]))),
    keys(...sbTypes(category).map((type) => choice(nameOf(type), type === inHand, () => takeUpType(type)))),
    caption('Stamp'),
    choices(...STAMPS.map((count) => set('count', count, `×${count}`))),
    ...(category === 'buildings'
      ? [caption('Level (upgradable buildings)'), choices(...levels(inHand))]
      : [caption('Veterancy'), choices(...SB_VET_NAMES.map((name, vet) => set('vet', vet, name)))]),
    hint(
      'Click the map to place; hold and drag to paint more. Alt+R: the last type again. Right-click or Esc: back to selecting.',
    ),
  ];
}

function ownerLine(): HTMLElement {
  // Relies on the owner having a slot in this match; the swatches choose only among the sides of
  // `match.gameSlots`.
  const slot = getSlot(owner.side)!;
  const name = el('b', {}, slot.name);
  name.style.color = colourOf(slot);
  return el('div', {}, 'Owner: ', name);
}

function nameOf(type: SpawnType): string {
  // Buildings and units are defined in separate tables, so the type decides where its name is
  // looked up.
  return isBuildingType(type) ? BDEF[type].name : UDEF[type].name;
}

function levels(inHand: SpawnType | null): HTMLElement[] {
  // The type in hand may be a unit taken up before the category was changed; the general limit
  // applies then.
  const highest = inHand && isBuildingType(inHand) ? sbMaxLevel(inHand) : HIGHEST_LEVEL;
  return Array.from({ length: HIGHEST_LEVEL }, (_, i) => {
    const made = set('level', i + 1, `Lv${i + 1}`);
    // `i` counts from 0 and levels from 1: with a highest level of 2, `i` 0 and 1 leave Lv1 and
    // Lv2 enabled, and 2 and 3 disable Lv3 and Lv4.
    made.disabled = i >= highest;
    if (made.disabled) made.title = `This building stops at Lv${highest}`;
    return made;
  });
}

/** A button that sets one field of `toolbox`. */
function set<K extends keyof typeof toolbox>(key: K, value: (typeof toolbox)[K], label: string): HTMLButtonElement {
  // The highlight is worked out once, when the button is made. The click only writes the field;
  // the panel's own click handler runs afterwards, as the event bubbles up, and redraws from the
  // new value.
  return choice(label, toolbox[key] === value, () => {
    toolbox[key] = value;
  });
}

// ---------------------------------------------------------------- Strike

export function strikeTab(): HTMLElement[] {
  return [
    keys(...STRIKE_TOOLS.map(toolButton)),
    choices(set('damage', true, 'Damage ON'), set('damage', false, 'Visual only')),
    caption('Fired by'),
    swatches(),
    hint('Click the map to strike. The dashed ring is the blast.'),
  ];
}

function toolButton(tool: Tool): HTMLElement {
  // For Select, which arms nothing, `isTakenUp` is true when the hand is empty, so that button is
  // lit by default.
  const made = choice(tool.label, isTakenUp(tool), () => takeUp(tool));
  made.append(el('small', {}, keyHint(tool)));
  return made;
}

// ---------------------------------------------------------------- World

export function worldTab(): HTMLElement[] {
  // The state is stored as its negative, so it is turned round here, and `sbSetFog` is given the
  // state that is wanted.
  const isFogOn = !fog.noFog;
  return [
    caption('Scene'),
    keys(
      act('Save scene', saveScene, 'Save everything on the map to a .drovanescene file'),
      act('Load scene', loadScene, 'Replace this sandbox with a saved scene'),
    ),
    caption('Tools'),
    keys(...HAND_TOOLS.map(toolButton)),
    caption('World'),
    keys(
      choice(isFogOn ? 'Fog: ON' : 'Fog: OFF', isFogOn, () => sbSetFog(!isFogOn)),
      act('Reveal map', sbReveal),
      act('Clear map', clearMap),
      act('Clear craters', sbClearEffects),
    ),
    hint('Delete: click one, or drag a box. Grab: drag a unit anywhere it can stand. Alt+F freezes and plays.'),
  ];
}

/**
 * For actions that happen at once and have no state to highlight. The result of `run` is ignored,
 * so asynchronous functions such as `saveScene` fit too.
 */
function act(label: string, run: () => unknown, title = ''): HTMLElement {
  return choice(label, false, run, { title });
}

function clearMap(): void {
  // `sbClearMap` is handed over as the callback, not called here.
  showGameConfirm('Clear the map?\nEverything on it is lost, unless you have saved the scene.', sbClearMap);
}
