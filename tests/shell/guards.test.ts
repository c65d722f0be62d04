import assert from 'node:assert/strict';
import { join, resolve } from 'node:path';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { isExternalLinkAllowed, isOwnFile, isOwnPage } from '../../src/shell/guards';

/** `resolve` adds the drive letter that the address of a file needs on Windows. */
const FOLDER = resolve('/games/drovane');
const PAGE = join(FOLDER, 'index.html');
const ADDRESS = pathToFileURL(FOLDER).href;

test("only the address of the game's own page is accepted", () => {
  const cases: [target: string, passes: boolean][] = [
    [`${ADDRESS}/index.html`, true],
    [`${ADDRESS}/index.html#about`, true],
    [`${ADDRESS}/x/../%69ndex.html`, true],
    [`${ADDRESS}/index.html?other`, false],
    [`${ADDRESS}/other.html`, false],
    ['https://games/drovane/index.html', false],
    ['index.html', false],
  ];
  for (const [target, passes] of cases) assert.equal(isOwnPage(target, PAGE), passes, target);
});

test('the page can’t read files outside the game’s folder', () => {
  const cases: [target: string, passes: boolean][] = [
    [`${ADDRESS}/assets/a.png`, true],
    [`${ADDRESS}/../secrets`, false],
    [`${ADDRESS}-other/a.png`, false],
    [`${ADDRESS}/%2e%2e/secrets`, false],
  ];
  for (const [target, passes] of cases) assert.equal(isOwnFile(target, FOLDER), passes, target);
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
