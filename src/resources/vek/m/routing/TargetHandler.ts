import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import History from "vek/ui/core/routing/History";
import Device from "vek/ui/Device";
import NavContainer from "../NavContainer";
import SplitContainer from "../SplitContainer";
import leftPopups from "./leftPopups";

/** A view that a target has placed. */
export interface Navigation {
  navigationIdentifier?: string;
  transition?: string;
  transitionParameters?: unknown;
  eventData?: unknown;
  targetControl?: ManagedObject;
  view?: Control;
  /** A side of a split container that shows a page already keeps it, unless this is the target that was asked for. */
  preservePageInSplitContainer?: boolean;
}

/** Makes the navigation containers show the views that routing has put into them. */
export default class TargetHandler {
  _aQueue: Navigation[] = [];
  _iCurrentViewLevel?: number;
  _bCloseDialogs = true;

  /** Whether a navigation closes the dialogs and popovers that were open when it began. */
  setCloseDialogs(close: boolean): this {
    this._bCloseDialogs = close;
    return this;
  }

  getCloseDialogs(): boolean {
    return this._bCloseDialogs;
  }

  addNavigation(navigation: Navigation): void {
    this._aQueue.push(navigation);
  }

  /** Goes back where the view level falls; between equal or unknown levels the browser's history decides. */
  navigate({ viewLevel, navigationIdentifier }: { viewLevel?: number; navigationIdentifier?: string }): void {
    const navigations = lastOfEachPlace(this._aQueue.splice(0), navigationIdentifier);
    if (!navigations.length) return;
    const step = (viewLevel ?? Number.NaN) - (this._iCurrentViewLevel ?? Number.NaN);
    const isBack = step ? step < 0 : History.getInstance().getDirection() === "Backwards";
    this._iCurrentViewLevel = viewLevel;
    if (this._bCloseDialogs) leftPopups.close();
    const { targetControl, view } = navigations.find((one) => one.navigationIdentifier === navigationIdentifier) ?? {};
    // The page may be there already, and only its record be another.
    if (targetControl instanceof SplitContainer && !isMasterPage(targetControl, view)) targetControl.hideMaster();
    for (const navigation of navigations) show(navigation, isBack);
  }

  /** Steps do not wait for each other: a slow view must not hold up a later navigation, and its target knows to yield. */
  _chainNavigation<Result>(step: () => Promise<Result>): Promise<Result> {
    return step();
  }
}

const isMasterPage = (container: SplitContainer, view?: Control) =>
  container.getMasterPages().includes(view as Control);

/** A place is a navigation container, or a side of a split container that shows both. */
function lastOfEachPlace(queue: Navigation[], wanted?: string): Navigation[] {
  const places = new Map<string, Navigation>();
  for (const navigation of queue) {
    const { targetControl: container, view, preservePageInSplitContainer, navigationIdentifier } = navigation;
    if (!view) continue;
    if (container instanceof NavContainer) places.set(container.getId(), navigation);
    if (!(container instanceof SplitContainer)) continue;
    const isMaster = isMasterPage(container, view);
    const isKept =
      preservePageInSplitContainer && navigationIdentifier !== wanted && container.getCurrentPage(isMaster);
    if (!isKept) places.set(`${container.getId()} ${isMaster && !Device.system.phone}`, navigation);
  }
  return [...places.values()];
}

function show({ targetControl, view, transition, transitionParameters }: Navigation, isBack: boolean): void {
  const page = view as Control;
  const container =
    targetControl instanceof SplitContainer ? targetControl._getAreaOf(page) : (targetControl as NavContainer);
  if (!isBack) {
    container.to(page, transition, transitionParameters);
    return;
  }
  // Only then is it known which page a navigation that still waits has led to.
  container._whenIdle(() => {
    if (container.getCurrentPage() === page) return;
    // The user may have started deep in the app, so the way back need not be in the container's history.
    if (!container._getHistory().pages.includes(page)) container.insertPreviousPage(page, transition);
    container.backToPage(page, transitionParameters);
  });
}
