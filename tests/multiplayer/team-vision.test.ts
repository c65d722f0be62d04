import assert from 'node:assert/strict';
import { test } from 'node:test';
import { updateFog } from '../../src/match/vision/fog';
import { isEntityVisible } from '../../src/match/vision/queries';
import { field, match } from '../../src/match/world/state';
import { seatSees } from '../../src/multiplayer/host/team-vision';
import { make, openMeadow } from '../every-order';
import { TYPES } from './great-battle';

test('host and guest agree on which units and buildings the guest can see', () => {
  openMeadow();
  for (const type of TYPES) {
    make(type, 'enemy');
    // About one entity in ten belongs to the guest, and sees others.
    if (field.entities.length % 10 === 0) make(type, 'player2', { deployed: type === 'MOBILE_RADAR' });
  }
  make('RADAR', 'player2', { upgradeLevel: 2 });
  match.localSide = 'player2';
  updateFog();
  const seen = field.entities.filter(isEntityVisible);
  assert.deepEqual(
    field.entities.filter((entity) => seatSees('player2', entity)),
    seen,
  );
  assert.ok(seen.length > 20 && seen.length < field.entities.length - 20, `${seen.length}`);
});
