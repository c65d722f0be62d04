/** A key-down event with the fields that the game reads, for tests without a page. */
export function keyDown(key: string, held: Partial<KeyboardEvent> = {}): KeyboardEvent {
  const none = { ctrlKey: false, altKey: false, shiftKey: false, metaKey: false, repeat: false, code: '' };
  return { ...none, key, preventDefault() {}, ...held } as KeyboardEvent;
}
