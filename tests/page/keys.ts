/** A key-down event as far as the game reads one where there is no page. */
export function keyDown(key: string, held: Partial<KeyboardEvent> = {}): KeyboardEvent {
  const none = { ctrlKey: false, altKey: false, shiftKey: false, metaKey: false, repeat: false, code: '' };
  return { ...none, key, preventDefault() {}, ...held } as KeyboardEvent;
}
