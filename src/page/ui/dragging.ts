import { LEFT } from './mouse-buttons';

/**
 * Lets the player drag a panel by its head, but not by the buttons in it. The panel's position is passed to the style
 * sheet, which keeps the panel within reach even when the window shrinks.
 */
export function letDrag(panel: HTMLElement, head: HTMLElement): void {
  const grip = { x: 0, y: 0 };
  head.addEventListener('pointerdown', (event) => {
    if (event.button !== LEFT || (event.target as Element).closest('button')) return;
    const { left, top } = panel.getBoundingClientRect();
    Object.assign(grip, { x: event.clientX - left, y: event.clientY - top });
    head.setPointerCapture(event.pointerId);
  });
  head.addEventListener('pointermove', (event) => {
    if (head.hasPointerCapture(event.pointerId)) placeAt(panel, event.clientX - grip.x, event.clientY - grip.y);
  });
}

export function placeAt(panel: HTMLElement, x: number, y: number): void {
  panel.style.setProperty('--x', `${x}px`);
  panel.style.setProperty('--y', `${y}px`);
  panel.classList.add('moved');
}
