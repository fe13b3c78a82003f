import type Container from "vek/brelm/Container";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import FlexUtils from "vek/ui/fl/Utils";
import Lifetime from "vek/ui/util/Lifetime";
import measure from "vek.util.measure";
import objects from "vek.util.objects";
import ChangeKeeper from "./authoring/ChangeKeeper";
import menuItems from "./authoring/menuItems";
import messages from "./authoring/messages";
import Workbench from "./authoring/Workbench";
import Stack from "./command/Stack";
import getText from "./getText";
import ToolsMenu from "./ui/ToolsMenu";

/** What exists from `start` to `stop`. */
interface Session {
  root: Element;
  lifetime: Lifetime;
  bench: Workbench;
  keeper: ChangeKeeper;
  toolbar?: ToolsMenu;
  /** A save, transport or restore that is under way. */
  errand?: Promise<unknown>;
}

interface RuntimeAuthoring extends Declared<typeof authoringClass> {
  _oSession: Session | undefined;
  _oOwnStack: Stack | undefined;
}

const RESTART = "vek.ui.rta.restart";
const MEASUREMENT = "rta.dt.startup";

const authoringClass = defineClass("vek.ui.rta.RuntimeAuthoring").extends(
  ManagedObject,
  {
    library: "vek.ui.rta",
    properties: {
      showToolbars: { type: "boolean", defaultValue: true },
      /** Counts in the vendor layer only. */
      showSettingsDialog: { type: "boolean", defaultValue: true },
      /** Holds what is not saved yet. */
      commandStack: { type: "object" as Holding<Stack> },
    },
    associations: { rootControl: { type: "vek.ui.core.Control" } },
    events: {
      /** The overlays are there. */
      start: {},
      failed: {},
      stop: {},
      selectionChange: { parameters: { selection: { type: "vek.ui.dt.ElementOverlay[]" } } },
    },
  },
  {
    init() {
      this.setCommandStack(null);
    },

    /** Without a stack it works on one of its own. */
    setCommandStack<This>(this: This, given?: Stack | null): This {
      const authoring = this as RuntimeAuthoring;
      if (given && given === authoring.getCommandStack()) return this;
      authoring.getCommandStack()?.detachModified(authoring._onStackModified, authoring);
      authoring._oOwnStack?.destroy();
      const stack = (given ?? new Stack()).attachModified(authoring._onStackModified, authoring);
      authoring._oOwnStack = given ? undefined : stack;
      authoring.setProperty("commandStack", stack)._oSession?.bench.rename.setCommandStack(stack);
      authoring._onStackModified();
      return this;
    },

    /** What is being saved can't be taken back any more. */
    _onStackModified(): void {
      const [stack, isFree] = [this.getCommandStack(), !this._oSession?.errand];
      this._oSession?.toolbar?.adaptUndoRedoEnablement(isFree && stack.canUndo(), isFree && stack.canRedo());
    },

    /** While it runs, a further call only shows the toolbar again. */
    start(): void {
      this._oSession ??= this._createSession();
      if (!this.getShowToolbars()) return;
      this._oSession.toolbar ??= this._createToolbar(this._oSession);
      this._oSession.toolbar.show();
      this._onStackModified();
    },

    _createSession(): Session {
      const root = ElementRegistry.byId(this.getRootControl());
      if (!root) throw new Error("Runtime authoring needs a root control.");
      measure.start(MEASUREMENT, "Measurement of RTA: DesignTime start up");
      const lifetime = new Lifetime();
      const bench = new Workbench(root, this.getCommandStack(), lifetime);
      for (const item of menuItems(bench, () => this.getShowSettingsDialog())) bench.menu.addMenuItem(item);
      const { designTime } = bench;
      designTime.attachSelectionChange((event) =>
        this.fireSelectionChange({ selection: event.getParameter("selection") }),
      );
      designTime.attachEventOnce("syncFailed", () => this.fireFailed());
      designTime.attachEventOnce("synced", () => {
        measure.end(MEASUREMENT);
        this.fireStart();
      });
      // The user can leave the app by the launchpad around it.
      designTime.attachElementOverlayDestroyed(() => {
        lifetime.start("orphaned", 0, () => root.bIsDestroyed && this.stop().then(() => this._endSession()));
      });

      const former = window.onbeforeunload;
      window.onbeforeunload = (event) => {
        bench.rename.stopEdit();
        return this.getCommandStack().canUndo() ? getText("MSG_UNSAVED_CHANGES") : former?.call(window, event);
      };
      lifetime.own(() => {
        window.onbeforeunload = former;
      });
      // Chromium undoes the last typing wherever the focus is: here an entry beneath the overlays, perhaps a saved one.
      lifetime.listen(document, "beforeinput", (event) => {
        if (event.inputType.startsWith("history") && root.getDomRef()?.contains(event.target as Node))
          event.preventDefault();
      });
      lifetime.listen(document, "keydown", (event) => {
        const isUndo = event.key === "z" && event.ctrlKey !== event.metaKey && !event.altKey && !event.shiftKey;
        if (!isUndo || isTextEntry(event.target as HTMLElement, root)) return;
        event.preventDefault();
        this._step("undo");
      });
      // A shell that is about to leave the app asks what stands in it.
      const work = {
        _hasUnsentWork: () => this.getCommandStack().canUndo(),
        _sendWork: () => this._save(),
      };
      Object.assign(root, work);
      lifetime.own(() => {
        for (const name of Object.keys(work)) Reflect.deleteProperty(root, name);
      });
      return { root, lifetime, bench, keeper: new ChangeKeeper(root) };
    },

    _createToolbar({ root, lifetime, keeper }: Session): ToolsMenu {
      const toolbar = lifetime.own(
        new ToolsMenu({
          undo: () => this._step("undo"),
          redo: () => this._step("redo"),
          transport: () => this._runErrand(() => keeper.transport(this.getCommandStack())),
          restore: () => this._runErrand(() => this._restore(keeper, root)),
          toolbarClose: () => this.closeToolBars(),
          close: () => this.stop(),
        }),
      );
      toolbar.createToolbar();
      toolbar.setTitle(FlexUtils.getAppComponentForControl(root)?.getManifestEntry("/vek.app/title") || document.title);
      toolbar.setRootControl(root);
      void toolbar._checkTransportAvailable();
      const [bar] = toolbar.getToolbars();
      const focusOnce = { onAfterRendering: () => bar.removeDelegate(focusOnce).focus() };
      bar.addDelegate(focusOnce);
      return toolbar;
    },

    _step(direction: "undo" | "redo"): void {
      if (!this._oSession || this._oSession.errand) return;
      this._oSession.bench.settle();
      this.getCommandStack()[direction]();
    },

    /** One at a time: a press while another is under way does nothing. */
    async _runErrand<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
      const session = this._oSession;
      if (!session || session.errand) return undefined;
      session.bench.settle();
      const errand = work().finally(() => {
        session.errand = undefined;
        if (!this.bIsDestroyed) this._onStackModified();
      });
      session.errand = errand;
      this._onStackModified();
      return errand;
    },

    async _save(): Promise<boolean> {
      const session = this._oSession;
      while (session?.errand) await session.errand;
      return Boolean(session && (await this._runErrand(() => session.keeper.save(this.getCommandStack()))));
    },

    async _restore(keeper: ChangeKeeper, root: Element): Promise<void> {
      const isWanted = await messages.confirm("FORM_PERS_RESET_TITLE", "FORM_PERS_RESET_MESSAGE", root);
      // The reload would take what the app's users have not saved yet.
      const shell: typeof Container | undefined = objects.getObject("vek.brelm.Container");
      if (!isWanted || (await shell?.mayLeave?.()) === false || !(await keeper.discard())) return;
      this.getCommandStack().removeAllCommands();
      RuntimeAuthoring.enableRestart();
      location.reload();
    },

    /** Saves, lets the toolbar go, and then stops. */
    async closeToolBars(): Promise<void> {
      if (await this._save()) this._oSession?.toolbar?.hide();
    },

    /** Saves and ends the adaptation. After a failed save it goes on running, so that nothing is lost. */
    async stop(): Promise<void> {
      if (await this._save()) this._endSession();
    },

    _endSession(): void {
      const session = this._oSession;
      this._oSession = undefined;
      session?.lifetime.end();
      if (session) this.fireStop();
    },

    /** Saves nothing. */
    exit() {
      this._endSession();
      this.getCommandStack().detachModified(this._onStackModified, this);
      this._oOwnStack?.destroy();
    },
  },
);

/** A label that is being edited, or a field of a dialog, takes back its own typing. The app's fields lie beneath overlays. */
const isTextEntry = (target: HTMLElement, root: Element): boolean =>
  target.isContentEditable || (target.matches("input, textarea") && !root.getDomRef()?.contains(target));

/** Lets a key user adapt a running app: create it with the app's root control, and call `start`. */
const RuntimeAuthoring = Object.assign(authoringClass, {
  /** A restore reloads the page. Whoever has started adaptation asks `needsRestart` afterwards, and starts it again. */
  enableRestart: (): void => sessionStorage.setItem(RESTART, "true"),
  needsRestart: (): boolean => sessionStorage.getItem(RESTART) !== null,
  disableRestart: (): void => sessionStorage.removeItem(RESTART),
});

declare global {
  interface VekTypes {
    "vek.ui.rta.RuntimeAuthoring": RuntimeAuthoring;
  }
}

export default RuntimeAuthoring;
