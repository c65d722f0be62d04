import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseHostPort } from '../../src/page/menus/lan-scan';

test('an address is read in every usual form, and refused when no socket could connect to it', () => {
  const cases: [typed: string, read: string | null][] = [
    ['192.168.1.5', '192.168.1.5 8080'],
    [' WS://192.168.1.5:9090/ ', '192.168.1.5 9090'],
    ['annas-pc', 'annas-pc 8080'],
    ['192.168.1.5:0', null],
    ['192.168.1.5:65536', null],
    ['[::1]:8080', null],
    ['anna^pc', null],
    ['', null],
  ];
  for (const [typed, read] of cases) {
    const address = parseHostPort(typed);
    assert.equal(address && `${address.host} ${address.port}`, read, typed);
  }
});
