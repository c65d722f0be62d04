/*
 * Runs in the game's page before any script of its own. It gives the page the desktop objects and takes away what
 * a browser would offer beside the game. The shell puts the page's own address in place of OWN_PAGE.
 */
(() => {
  const send = globalThis.drovaneShell;
  delete globalThis.drovaneShell;
  if (window.top !== window) return;

  const waiting = new Map();
  const statusCallbacks = [];
  let lastId = 0;

  function call(operation, ...args) {
    return new Promise((resolve) => {
      waiting.set(++lastId, resolve);
      send(JSON.stringify({ id: lastId, operation, args }));
    });
  }

  // The shell speaks to the page through this event, so that the page needs no objects besides the two below.
  addEventListener('drovane-shell', (event) => {
    event.stopImmediatePropagation();
    const { id, answer, status } = event.detail;
    if (status) {
      for (const callback of statusCallbacks) callback(status);
      return;
    }
    waiting.get(id)?.(answer);
    waiting.delete(id);
  });

  globalThis.drovaneServer = Object.freeze({
    start: () => call('start'),
    stop: () => call('stop'),
    status: () => call('status'),
    onStatus: (callback) => void statusCallbacks.push(callback),
  });
  globalThis.desktopAPI = Object.freeze({
    quit: () => void call('quit'),
    saveMap: (text) => call('saveMap', text),
    loadMap: () => call('loadMap'),
    saveScene: (text) => call('saveScene', text),
    loadScene: () => call('loadScene'),
    aiLogStart: (sides) => call('aiLogStart', sides),
    aiLogWrite: (side, line) => call('aiLogWrite', side, line),
    aiLogStop: () => call('aiLogStop'),
  });

  refuseDevices();
  keepPage();
  silenceBrowserKeys();

  function refuseDevices() {
    for (const name of ['usb', 'hid', 'serial', 'bluetooth', 'requestMIDIAccess']) delete Navigator.prototype[name];
    const refuse = () => Promise.reject(new DOMException('Refused', 'NotAllowedError'));
    Element.prototype.requestFullscreen = refuse;
    Element.prototype.webkitRequestFullscreen = refuse;
    Element.prototype.requestPointerLock = refuse;
  }

  /** Nothing that is dropped or clicked replaces the game or opens a second window. */
  function keepPage() {
    const cancel = (event) => event.preventDefault();
    addEventListener('dragover', cancel, true);
    addEventListener('drop', cancel, true);
    addEventListener('contextmenu', cancel, true);
    const cancelOnLinks = (event) => {
      const changed = event.button === 1 || event.ctrlKey || event.shiftKey || event.metaKey;
      if (changed && event.target instanceof Element && event.target.closest('a')) event.preventDefault();
    };
    addEventListener('click', cancelOnLinks, true);
    addEventListener('auxclick', cancelOnLinks, true);
    globalThis.navigation?.addEventListener('navigate', (event) => {
      const target = event.destination.url.split('#')[0];
      if (event.cancelable && event.downloadRequest === null && target !== OWN_PAGE) event.preventDefault();
    });
  }

  /** Keys by which a browser reloads, zooms, prints or opens tools do nothing, unless the game itself uses them. */
  function silenceBrowserKeys() {
    const forTheSystem = (event) =>
      (event.altKey && event.key === 'F4') || (event.metaKey && ['q', 'h', 'm'].includes(event.key.toLowerCase()));
    const editsText = (event) => {
      const field = event.target instanceof Element && event.target.closest('input, textarea, [contenteditable]');
      const command = (event.ctrlKey || event.metaKey) && 'acvxyz'.includes(event.key.toLowerCase());
      const movesCaret = /^(Arrow|Home|End|Backspace|Delete)/.test(event.key);
      // AltGr, which types letters on many keyboards, arrives as Ctrl and Alt.
      return field && (command || movesCaret || event.getModifierState('AltGraph'));
    };
    addEventListener(
      'keydown',
      (event) => {
        const accelerator =
          event.ctrlKey ||
          event.altKey ||
          event.metaKey ||
          /^F\d+$/.test(event.key) ||
          (event.shiftKey && event.key === 'Escape');
        if (accelerator && !forTheSystem(event) && !editsText(event)) event.preventDefault();
      },
      true,
    );
    addEventListener(
      'wheel',
      (event) => {
        if (event.ctrlKey) event.preventDefault();
      },
      { capture: true, passive: false },
    );
  }
})();
