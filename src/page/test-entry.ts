import * as state from '../match/world/state';
import { boot } from './loop/boot';

Object.assign(globalThis, { drovane: { ...state } });
boot();
