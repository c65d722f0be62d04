import { BUILDING_MEMBERS } from './building-members';
import { CAUSE, FALL, FLIGHT, SINKING, SLIDE } from './death-members';
import { namesOf } from './names';
import { UNIT_MEMBERS } from './unit-members';

const deaths = [CAUSE, SLIDE, FLIGHT, FALL, SINKING];
const members = [...deaths, ...Object.values(UNIT_MEMBERS), ...Object.values(BUILDING_MEMBERS)].flat();

/** What the members of a record are called on the wire, as their rows say. */
export const RECORD = namesOf(members.map(({ name, wire }) => [name, wire]));
