import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addressKey, clientAddress, isLocalAddress, measureJson } from '../../src/relay/addresses';

test("behind proxies a client's address is the one that the proxies report, never one that the client made up", () => {
  const PROXY = '10.0.0.9';
  const cases: [header: string | undefined, trustProxy: boolean | number, client: string][] = [
    ['203.0.113.7, 198.51.100.2, 10.1.2.3', true, '203.0.113.7'],
    ['1.2.3.4, 203.0.113.7, 198.51.100.2, 10.1.2.3', true, '203.0.113.7'],
    ['203.0.113.7', true, '203.0.113.7'],
    ['10.1.2.3, 192.168.0.4', true, PROXY],
    [undefined, true, PROXY],
    ['203.0.113.7', false, PROXY],
    // The 0 means that all proxies are in the relay's own network, so the last public entry is the client.
    ['1.2.3.4, 203.0.113.7', 0, '203.0.113.7'],
    // The first entry must be forged, since it is a private address. No limits would apply to it.
    ['127.0.0.1, 203.0.113.7', true, '203.0.113.7'],
  ];
  for (const [header, trustProxy, client] of cases) {
    const request = { headers: { 'x-forwarded-for': header }, socket: { remoteAddress: PROXY, bytesRead: 0 } };
    assert.equal(clientAddress(request, trustProxy), client, `${header} with ${trustProxy}`);
  }
});

test('private and public addresses are told apart', () => {
  const local = ['', '::1', '127.0.0.1', '192.168.1.5', '172.31.255.255', '100.64.0.1', 'fd12::1', 'fe80::1%eth0'];
  const open = ['172.32.0.1', '100.128.0.1', '11.0.0.1', '2001:db8::1', 'example'];
  assert.deepEqual(local.filter(isLocalAddress), local);
  assert.deepEqual(open.filter(isLocalAddress), []);
});

test('limits apply to an IPv6 client’s whole network, but to an IPv4 client alone, however the address is written', () => {
  const keys = {
    '203.0.113.7': '203.0.113.7',
    '2001:db8:0:0:1::5': '2001:db8:0:0::/64',
    '2001:0db8::9': '2001:db8:0:0::/64',
    '::ffff:cb00:7104': '203.0.113.4',
    'fe80::1%eth0': 'fe80:0:0:0::/64',
    '64:ff9b::203.0.113.4': '64:ff9b:0:0::/64',
    '1::2::3': '1::2::3',
    '2001:db8::zz': '2001:db8::zz',
    '2001:db8::1.2.3.256': '2001:db8::1.2.3.256',
  };
  for (const [address, key] of Object.entries(keys)) assert.equal(addressKey(address), key);
});

test("the depth and size of a JSON text don't include brackets and commas inside its strings", () => {
  const sizes: [json: string, depth: number, values: number][] = [
    ['7', 0, 1],
    ['[1,{"a":2,"b":[3]}]', 3, 6],
    ['['.repeat(64) + ']'.repeat(64), 64, 65],
    [`["${'[,'.repeat(99)}"]`, 1, 2],
    [`["\\"${'[,'.repeat(99)}"]`, 1, 2],
    [`["\\\\"${'['.repeat(99)}`, 100, 101],
  ];
  for (const [json, depth, values] of sizes) assert.deepEqual(measureJson(Buffer.from(json)), { depth, values }, json);
});
