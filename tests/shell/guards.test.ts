import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isExternalLinkAllowed, isOwnFile, isOwnPage } from '../../src/shell/guards';

const PAGE = '/games/drovane/index.html';

test('only the page itself passes as the page', () => {
  const cases: [target: string, passes: boolean][] = [
    ['file:///games/drovane/index.html', true],
    ['file:///games/drovane/index.html#about', true],
    ['file:///games/drovane/x/../%69ndex.html', true],
    ['file:///games/drovane/index.html?other', false],
    ['file:///games/drovane/other.html', false],
    ['https://games/drovane/index.html', false],
    ['index.html', false],
  ];
  for (const [target, passes] of cases) assert.equal(isOwnPage(target, PAGE), passes, target);
});

test('files outside the game stay closed to the page', () => {
  const cases: [target: string, passes: boolean][] = [
    ['file:///games/drovane/assets/a.png', true],
    ['file:///games/drovane/../secrets', false],
    ['file:///games/drovane-other/a.png', false],
    ['file:///games/drovane/%2e%2e/secrets', false],
  ];
  for (const [target, passes] of cases) assert.equal(isOwnFile(target, '/games/drovane'), passes, target);
});

test('the system browser opens support links and nothing else', () => {
  const cases: [link: string, passes: boolean][] = [
    ['https://support.drovane.example/help?topic=1', true],
    ['http://support.drovane.example/', false],
    ['https://support.drovane.example:8443/', false],
    ['https://me@support.drovane.example/', false],
    ['https://elsewhere.example/', false],
    ['file:///etc/passwd', false],
    ['no link', false],
  ];
  for (const [link, passes] of cases) assert.equal(isExternalLinkAllowed(link), passes, link);
});
