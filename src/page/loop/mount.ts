import { mountConsole } from '../diagnostics/console';
import { mountCrashOverlay } from '../diagnostics/crash-overlay';
import { mountChatBox } from '../hud/chat-box';
import { mountChatFeed } from '../hud/chat-feed';
import { mountOilTransfer } from '../hud/oil-transfer';
import { mountSelectionPanel } from '../hud/selection-panel';
import { mountStandings } from '../hud/standings';
import { mountTooltip } from '../hud/tooltip';
import { mountTopBar } from '../hud/top-bar';
import { mountMinimap } from '../input/minimap';
import { mountEndScreen } from '../menus/end-screen';
import { mountHotkeys } from '../menus/hotkeys';
import { mountLoading } from '../menus/loading';
import { mountMapPrompts } from '../menus/map-prompts';
import { mountMainMenu } from '../menus/menu-page';
import { mountPauseMenu } from '../menus/pause-menu';
import { mountSandboxPanel } from '../sandbox/panel';
import { mountConfirm } from '../ui/confirm';
import { mountFileDialogLayer } from '../ui/file-dialog';
import { mountSkeleton } from '../ui/skeleton';

/** Every screen and panel that makes its own elements, in the page's reading order. */
const SCREENS: readonly (() => void)[] = [
  mountSkeleton,
  mountTopBar,
  mountChatFeed,
  mountChatBox,
  mountSelectionPanel,
  mountMinimap,
  mountTooltip,
  mountStandings,
  mountSandboxPanel,
  mountConsole,
  mountPauseMenu,
  mountEndScreen,
  mountMainMenu,
  mountHotkeys,
  mountMapPrompts,
  mountOilTransfer,
  mountLoading,
  mountConfirm,
  mountFileDialogLayer,
  mountCrashOverlay,
];

/** Makes all elements of the page. Everything but the menu is hidden at first. */
export function mountPage(): void {
  for (const mount of SCREENS) mount();
}
