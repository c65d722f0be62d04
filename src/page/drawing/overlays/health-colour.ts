/** Green, yellow or red for a share of the hit points. */
export function getHPColor(ratio: number): string {
  if (ratio > 0.6) return '#44ff88';
  return ratio > 0.3 ? '#ffdd44' : '#ff4444';
}
