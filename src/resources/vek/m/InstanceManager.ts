/*
 * Keeps lists of instances by category, with two fixed categories for open popovers and open
 * dialogs. Controls register themselves when they open and must be removed when they close, since
 * nothing here checks whether an entry is still open. The lists are module state, shared by
 * everyone who imports the object. The popover and dialog methods are thin wrappers over the
 * category methods, and the two close-all methods work on copies of the lists.
 */
import log from "vek.util.log";

interface Closable {
  close(): unknown;
}

/**
 * The optional members are called with care in `closeAllDialogs`; `attachEvent` is needed as soon
 * as a callback is passed.
 */
interface ClosableDialog extends Closable {
  bIsDestroyed?: boolean;
  lifetime?: { signal: AbortSignal };
  attachEvent(id: string, handler: () => void): unknown;
  detachEvent?(id: string, handler: () => void): unknown;
}

const POPOVERS = "_POPOVER_";
const DIALOGS = "_DIALOG_";
/**
 * Handed out for categories that hold no list yet. It is shared, so it is frozen: a caller that
 * pushed into it would change the answer for others.
 */
const NONE: readonly never[] = Object.freeze([]);

const categories = new Map<string, unknown[]>();

/** Knows which dialogs and popovers are open. */
const InstanceManager = {
  addInstance(category: string, instance: unknown) {
    const list = categories.get(category) ?? [];
    // Adding an instance twice keeps one entry at its first place, so a single removal is enough.
    if (!list.includes(instance)) list.push(instance);
    categories.set(category, list);
    return InstanceManager;
  },

  /** @returns A list of the removed instance; null if it was not there. */
  removeInstance<Instance>(category: string, instance: Instance): Instance[] | null {
    const list = categories.get(category);
    // An unknown category gives a warning and null; a known category that lacks the instance gives
    // null silently.
    if (!list) log.warning(`Can't remove control from a non-managed category id: ${category}`);
    return list?.includes(instance) ? (list.splice(list.indexOf(instance), 1) as Instance[]) : null;
  },

  // Returns the live list, not a copy. It changes as instances come and go, so copy it before a
  // loop that may close or remove entries.
  getInstancesByCategoryId: <Instance>(category: string): readonly Instance[] =>
    (categories.get(category) as Instance[] | undefined) ?? NONE,

  isInstanceManaged: (category: string, instance: unknown): boolean =>
    Boolean(instance && categories.get(category)?.includes(instance)),

  // A list stays in the map after its last entry is removed, so its length decides and not its
  // presence.
  isCategoryEmpty: (category: string): boolean => !categories.get(category)?.length,

  addPopoverInstance(popover: Partial<Closable>) {
    addClosable(POPOVERS, popover, "addPopoverInstance");
    return InstanceManager;
  },

  addDialogInstance(dialog: Partial<Closable>) {
    addClosable(DIALOGS, dialog, "addDialogInstance");
    return InstanceManager;
  },

  removePopoverInstance: <Instance>(popover: Instance): Instance[] | null =>
    InstanceManager.removeInstance(POPOVERS, popover),
  removeDialogInstance: <Instance>(dialog: Instance): Instance[] | null =>
    InstanceManager.removeInstance(DIALOGS, dialog),
  hasOpenPopover: (): boolean => !InstanceManager.isCategoryEmpty(POPOVERS),
  hasOpenDialog: (): boolean => !InstanceManager.isCategoryEmpty(DIALOGS),
  isPopoverOpen: (popover: unknown): boolean => InstanceManager.isInstanceManaged(POPOVERS, popover),
  isDialogOpen: (dialog: unknown): boolean => InstanceManager.isInstanceManaged(DIALOGS, dialog),
  getOpenPopovers: (): readonly Closable[] => InstanceManager.getInstancesByCategoryId(POPOVERS),
  getOpenDialogs: (): readonly ClosableDialog[] => InstanceManager.getInstancesByCategoryId(DIALOGS),

  closeAllPopovers() {
    // Closing may take a popover out of the live list, and a loop over that list would then skip
    // the next one.
    for (const popover of [...InstanceManager.getOpenPopovers()]) popover.close();
    return InstanceManager;
  },

  /** @param onClosed Called once, when all of them have closed. */
  closeAllDialogs(onClosed?: () => void) {
    const dialogs = [...InstanceManager.getOpenDialogs()];
    // Filled with all dialogs before the first is closed. If one closes at once, the set still
    // holds the others and the callback does not come too early.
    const waiting = new Set(dialogs);
    for (const dialog of dialogs) {
      const countOff = () => {
        dialog.detachEvent?.("afterClose", countOff);
        dialog.lifetime?.signal.removeEventListener("abort", countOff);
        // A dialog may report both its closing and its end. `delete` returns true only the first
        // time, so with two dialogs the set goes from 2 to 1 to 0 and `onClosed` runs once.
        if (waiting.delete(dialog) && waiting.size === 0) onClosed?.();
      };
      // Attached before `close`, because a dialog may finish closing within that call.
      if (onClosed) dialog.attachEvent("afterClose", countOff);
      // One that is destroyed tells nothing more.
      dialog.lifetime?.signal.addEventListener("abort", countOff);
      dialog.close();
      // Covers a dialog that is already destroyed when `close` returns and may send no further
      // event.
      if (dialog.bIsDestroyed) countOff();
    }
    // With nothing open no dialog will report back, so the callback runs right away, before this
    // method returns.
    if (dialogs.length === 0) onClosed?.();
    return InstanceManager;
  },
};

function addClosable(category: string, instance: Partial<Closable>, method: string): void {
  if (typeof instance?.close === "function") InstanceManager.addInstance(category, instance);
  else log.warning(`In method ${method}: the parameter doesn't have a close method and can't be managed.`);
}

export default InstanceManager;
