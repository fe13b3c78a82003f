/*
 * Opens an editor over the label when an already selected overlay is clicked, and turns the typed
 * text into a command on the command stack. _onClick compares the clicked overlay with the
 * remembered selection and calls startEdit, which gives the LabelEditor a lifetime of its own. The
 * editor hands its text back to _rename. The end of that lifetime, whatever caused it, clears
 * _oEditor and fires nonEditable.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type DesignTime from "vek/ui/dt/DesignTime";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import OverlayRegistry from "vek/ui/dt/OverlayRegistry";
import Plugin from "vek/ui/dt/Plugin";
import Lifetime from "vek/ui/util/Lifetime";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import CommandFactory from "../command/CommandFactory";
import type Stack from "../command/Stack";
import actions from "./actions";
import LabelEditor from "./LabelEditor";
import whenDrawn from "./whenDrawn";

interface Rename extends Declared<typeof Rename> {
  _oLifetime: Lifetime;
  _oEditor: LabelEditor | undefined;
  /** As of the latest click. */
  _aSelected: ElementOverlay[];
}

/** A click on a selected overlay lets the user edit its element's label in place. */
const Rename = defineClass("vek.ui.rta.plugin.Rename").extends(
  Plugin,
  {
    library: "vek.ui.rta",
    properties: {
      commandStack: { type: "object" as Holding<Stack> },
      /** The text with which the editing began. */
      oldValue: { type: "string" },
    },
    /** An editing begins, and ends. */
    events: { editable: {}, nonEditable: {} },
  },
  {
    init() {
      this._oLifetime = new Lifetime();
      this._aSelected = [];
    },

    setDesignTime<This>(this: This, designTime?: DesignTime | null): This {
      const plugin = this as Rename;
      plugin.getDesignTime()?.detachSelectionChange(plugin._onSelectionChange, plugin);
      Plugin.prototype.setDesignTime.call(plugin, designTime);
      designTime?.attachSelectionChange(plugin._onSelectionChange, plugin);
      // Overlays that were selected before the plugin was attached count too, though no event
      // tells of them.
      plugin._aSelected = designTime?.getSelection() ?? [];
      return this;
    },

    registerElementOverlay(overlay: ElementOverlay): void {
      overlay.attachBrowserEvent("click", this._onClick, this);
      // Only ever set to true here: an overlay without a rename action keeps the state it has.
      if (this.isRenameAvailable(overlay)) overlay.setEditable(true);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      overlay.detachBrowserEvent("click", this._onClick, this);
    },

    isRenameAvailable: (overlay: ElementOverlay): boolean => Boolean(actions.find(overlay, "rename")),

    isRenameEnabled: (overlay: ElementOverlay): boolean => actions.isEnabled(overlay, "rename"),

    /** A click also selects and deselects, and edits what was selected before it. */
    _onSelectionChange(): void {
      // The delay keeps the former selection in place until the click has been handled. A first
      // click on an overlay therefore only selects it, and the next one edits.
      this._oLifetime.start("selection", 0, () => {
        this._aSelected = this.getDesignTime()?.getSelection() ?? [];
      });
    },

    _onClick(event: ControlEvent): void {
      const overlay = this._overlayOf(event);
      if (!this._aSelected.includes(overlay) || !this.isRenameEnabled(overlay)) return;
      // While several overlays can be selected, a click only changes the selection.
      if (this.getDesignTime()?.getSelectionMode() === "Multi") return;
      this.startEdit(overlay);
      // The selection hears this click next, and turns round what it finds.
      overlay.setSelected(true);
      event.preventDefault();
    },

    startEdit(overlay: ElementOverlay): void {
      // Ends an editing that is still open, so that its text is taken before the next one starts.
      this._oEditor?.commit();
      const label = actions.metadataOf(overlay)?.getAssociatedDomRef("rename", overlay.getElementInstance());
      // The field is placed relative to the overlay registered for the label's own id, or to the
      // edited overlay where there is none.
      const host = OverlayRegistry.getOverlay(label?.id)?.getDomRef() ?? overlay.getDomRef();
      // Checked again because startEdit can be called without _onClick, and the commit above may
      // have changed the state.
      if (!host || !this.isRenameEnabled(overlay)) return;
      const editing = this._oLifetime.renew("editing");
      // Ends the lifetime without going through the editor, so nothing is renamed. A blur that
      // follows finds the lifetime ended and is ignored.
      const abandon = () => editing.end();
      overlay.setSelected(false).attachDestroyed(abandon);
      this.fireEditable();
      this._oEditor = new LabelEditor(label, host, editing, (text, byKey) => {
        if (text !== undefined) this._rename(overlay, text);
        // Only Enter and Escape bring the focus back. After a blur it stays where the user has put
        // it.
        if (byKey) whenDrawn(this.getDesignTime(), this._oLifetime, () => overlay.setSelected(true).focus());
      });
      this.setOldValue(this._oEditor.oldText);
      // LabelEditor ends the lifetime before it passes on the text, so _rename does not depend on
      // _oEditor.
      editing.own(() => {
        // Otherwise each editing would leave one more listener on the overlay.
        overlay.detachDestroyed(abandon);
        this._oEditor = undefined;
        this.fireNonEditable();
      });
    },

    /** Takes what has been typed, as leaving the field would. */
    stopEdit(): void {
      this._oEditor?.commit();
    },

    /** Only the command changes the label, so a text that has none is never seen. */
    _rename(overlay: ElementOverlay, newValue: string): void {
      // A thrown error is logged and goes no further, so the editor's callback can still restore
      // selection and focus.
      try {
        const settings = { renamedElement: overlay.getElementInstance(), newValue };
        const action = actions.find(overlay, "rename");
        const command = CommandFactory.getCommandFor(actions.commandElementOf(overlay), "Rename", settings, action);
        if (command) this.getCommandStack().pushAndExecute(command);
      } catch (error) {
        log.error("Error during rename : ", String(error));
      }
    },

    exit() {
      Plugin.prototype.exit.call(this);
      this._oLifetime.end();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.plugin.Rename": Rename;
  }
}

export default Rename;
