import { pending } from '../../match/world/pending';

/** The button that the deploy key acts on. */
export interface DeployKeyAction {
  kind: 'plan' | 'carpet' | 'moab' | 'missile' | 'shadow' | 'tactical' | 'deploy' | 'radar';
  baseId: number | null;
}

/** Which button the deploy key acts on; with `countWaiting`, buttons that are still reloading count too. */
export function _deployKeyAction(countWaiting: boolean): DeployKeyAction | null {
  return pending('_deployKeyAction', null);
}
