/*
 * Gathers one Remove command for each enabled overlay in a composite and passes it on with the
 * elementModified event, without executing it here. The Delete key leads to removeElement with the
 * current selection, while other callers may name the overlays themselves. Whether an overlay is
 * enabled, and what it asks the user, comes from its remove action.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Factory } from "vek/ui/dt/command/CommandFactory";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import Plugin from "vek/ui/dt/Plugin";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type BaseCommand from "../command/BaseCommand";
import CompositeCommand from "../command/CompositeCommand";
import Utils from "../Utils";
import actions from "./actions";

interface Remove extends Declared<typeof Remove> {}

/** Removes the selected elements on the Delete key or on request, and reports that as one command. */
const Remove = defineClass("vek.ui.rta.plugin.Remove").extends(
  Plugin,
  { library: "vek.ui.rta" },
  {
    registerElementOverlay(overlay: ElementOverlay): void {
      overlay.attachBrowserEvent("keydown", this._onKeyDown, this);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      overlay.detachBrowserEvent("keydown", this._onKeyDown, this);
    },

    isRemoveAvailable: (overlay: ElementOverlay): boolean => Boolean(actions.find(overlay, "remove")),

    isRemoveEnabled: (overlay: ElementOverlay): boolean => actions.isEnabled(overlay, "remove"),

    _onKeyDown(event: ControlEvent): void {
      if (event.keyCode !== KeyCodes.DELETE) return;
      // Keeps the surrounding overlays, which listen for the same key, from starting the removal
      // again.
      event.stopPropagation();
      this.removeElement();
    },

    /** Where an element's metadata has a question for the user, the report waits for the answer. */
    removeElement(overlays?: ElementOverlay[]): void {
      const composite = new CompositeCommand();
      const add = (overlay: ElementOverlay) => {
        // An answer can arrive after the plugin or the overlay has been destroyed, and nothing is
        // added then.
        if (this.bIsDestroyed || overlay.bIsDestroyed) return;
        const settings = { removedElement: overlay.getElementInstance() };
        const factory = this.getCommandFactory() as Factory;
        const command = factory.getCommandFor(
          actions.commandElementOf(overlay),
          "Remove",
          settings,
          actions.metadataOf(overlay),
        );
        if (command) composite.addCommand(command as BaseCommand);
      };
      // An empty composite is not reported, for instance when the user has declined every
      // question.
      const report = () => composite.getCommands().length > 0 && this.fireElementModified({ command: composite });

      const answers: Promise<unknown>[] = [];
      // Overlays passed in take the place of the selection. Those that are not enabled are left
      // out silently.
      for (const overlay of (overlays ?? this.getDesignTime()?.getSelection() ?? []).filter(
        this.isRemoveEnabled,
        this,
      )) {
        const element = overlay.getElementInstance();
        const question = actions.find(overlay, "remove")?.getConfirmationText?.(element);
        if (question)
          answers.push(Utils.openRemoveConfirmationDialog(element, question).then((yes) => yes && add(overlay)));
        else add(overlay);
      }
      // With three overlays of which one has a question, two commands are added at once and the
      // third after a yes. One event then reports two or three commands, with the confirmed one
      // last.
      if (answers.length > 0) void Promise.all(answers).then(report);
      else report();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.plugin.Remove": Remove;
  }
}

export default Remove;
