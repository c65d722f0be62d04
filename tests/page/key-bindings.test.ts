import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import {
  bindingFromEvent,
  formatBinding,
  keyIs,
  keyOf,
  loadKeybinds,
  normalizeBinding,
  reservedBindingReason,
} from '../../src/page/input/key-bindings';
import { keyDown } from './keys';

const { localStorage } = globalThis;
afterEach(() => {
  storeKeybinds('{}');
  loadKeybinds();
  Object.defineProperty(globalThis, 'localStorage', { value: localStorage, configurable: true });
});

function storeKeybinds(text: string): void {
  Object.defineProperty(globalThis, 'localStorage', { value: { getItem: () => text }, configurable: true });
}

test('an invalid stored key resets only its own action', () => {
  storeKeybinds(
    '{"deploy":"Ctrl + F","kill":"","panUp":"arrowup","hold":1,"stop":"ctrl+5","rtb":"meta+c","__proto__":"x","fly":"y"}',
  );
  loadKeybinds();
  const ids = ['deploy', 'kill', 'panUp', 'hold', 'stop', 'rtb', 'land', 'fly', 'constructor'];
  assert.deepEqual(ids.map(keyOf), ['ctrl+f', '', 'w', 'h', 'space', 'b', 'l', '', '']);
  for (const text of ['{"deploy":', 'null', '7', '"deploy"']) {
    storeKeybinds(text);
    loadKeybinds();
    assert.equal(keyOf('deploy'), 'f', text);
  }
});

test('a key binding has one form, however it was written', () => {
  const forms: [written: string, form: string | null, label?: string][] = [
    ['alt+CTRL+k', 'ctrl+alt+k', 'Ctrl+Alt+K'],
    [' ', 'space', 'Space'],
    ['+', '+', '+'],
    ['ctrl++', 'ctrl++', 'Ctrl++'],
    ['shift+Backspace', 'shift+backspace', 'Shift+Backspace'],
    ['F5', 'f5', 'F5'],
    ['hyper+k', null],
    ['ctrl+', null],
    ['Shift', null],
    ['Escape', null],
  ];
  for (const [written, form, label] of forms) {
    assert.equal(normalizeBinding(written), form, written);
    if (form && label) assert.equal(formatBinding(form), label);
  }
  assert.deepEqual(
    [keyDown('Delete', { shiftKey: true }), keyDown('!', { shiftKey: true }), keyDown('c', { metaKey: true })].map(
      bindingFromEvent,
    ),
    ['shift+delete', '!', null],
  );
  assert.ok(reservedBindingReason('!', 'Digit1'));
});

test('a key also works with Shift, unless Shift and that key are bound to another action, but with no other modifier', () => {
  const backspace = keyDown('Backspace', { shiftKey: true });
  assert.ok(keyIs(backspace, 'jumpAlert'));
  assert.ok(!keyIs(keyDown('h', { ctrlKey: true }), 'hold'));
  assert.ok(!keyIs(keyDown('h', { metaKey: true }), 'hold'));
  storeKeybinds('{"build.WALL":"shift+backspace"}');
  loadKeybinds();
  assert.deepEqual([keyIs(backspace, 'jumpAlert'), keyIs(backspace, 'build.WALL')], [false, true]);
  const plain = keyDown('Backspace');
  assert.deepEqual([keyIs(plain, 'jumpAlert'), keyIs(plain, 'build.WALL')], [true, false]);
});
