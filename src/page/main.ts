import { boot } from './loop/boot';

boot();
