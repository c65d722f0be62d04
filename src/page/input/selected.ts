import type { Answer } from '../../match/order';
import { isWorking } from '../../match/world/building-states';
import type { LauncherKind } from '../../match/world/buildings';
import { type Building, type Entity, getById, type Unit } from '../../match/world/entity';
import { match, selection } from '../../match/world/state';

/** The selected living units of the local side, in the order of selecting. */
export function selectedOwnUnits(): Unit[] {
  return selectedOwn().filter((entity) => !entity.isBuilding);
}

/** The selected living buildings of the local side, in the order of selecting. */
export function selectedOwnBuildings(): Building[] {
  return selectedOwn().filter((entity) => entity.isBuilding);
}

/** The selected own launchers of one kind. */
export function selectedLaunchers(kind: LauncherKind): Building[] {
  return selectedOwnBuildings().filter(({ def }) => def.launcher === kind);
}

/** The selected own Tactical Launchers that could fire now. */
export function tacticalArmable(): Building[] {
  return selectedLaunchers('tactical').filter((launcher) => isWorking(launcher) && (launcher.ammo ?? 0) >= 1);
}

export function idsOf(entities: readonly Entity[]): number[] {
  return entities.map((entity) => entity.id);
}

/** The units that obey. */
export function takersOf(units: readonly Unit[], { taken }: Answer): Unit[] {
  return units.filter(({ id }) => taken.includes(id));
}

function selectedOwn(): Entity[] {
  const entities: Entity[] = [];
  for (const id of selection.selectedIds) {
    const entity = getById(id);
    if (entity && !entity.dead && entity.side === match.localSide) entities.push(entity);
  }
  return entities;
}
